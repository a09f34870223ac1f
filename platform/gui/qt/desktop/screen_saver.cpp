#include "platform/gui/screen_saver.hpp"

#include "platform/gui/qt/painting/text.hpp"

#include <QDBusConnection>
#include <QDBusMessage>

namespace kv {

// The desktop forgets a request when its connection ends, so each has one of its own and no answer is waited for.
tscreen_saver_refusal::tscreen_saver_refusal(std::string_view reason) {
  const QString bus = qEnvironmentVariable("DBUS_SESSION_BUS_ADDRESS");
  if (bus.isEmpty()) return;
  static int made = 0;
  connection_ = "screen saver " + std::to_string(++made);
  const QString service = "org.freedesktop.ScreenSaver";
  QDBusMessage request = QDBusMessage::createMethodCall(service, "/org/freedesktop/ScreenSaver", service, "Inhibit");
  QDBusConnection::connectToBus(bus, to_qt(connection_)).send(request << "Kelvorane" << to_qt(reason));
}

tscreen_saver_refusal::~tscreen_saver_refusal() {
  if (!connection_.empty()) QDBusConnection::disconnectFromBus(to_qt(connection_));
}

}  // namespace kv
