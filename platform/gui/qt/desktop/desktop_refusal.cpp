#include "platform/gui/desktop_refusal.hpp"

#include "platform/gui/qt/painting/text.hpp"

#include <QDBusConnection>
#include <QDBusMessage>

namespace kv {
namespace {

QDBusMessage request_to(const QString& service) {
  return QDBusMessage::createMethodCall(service, "/" + QString(service).replace('.', '/'), service, "Inhibit");
}

QDBusMessage request_for(tdesktop_act act, const QString& reason) {
  if (act == tdesktop_act::screen_saver) return request_to("org.freedesktop.ScreenSaver") << "Kelvorane" << reason;
  constexpr unsigned no_window = 0, log_out = 1;
  // GNOME takes name and icon from the desktop file of this name.
  return request_to("org.gnome.SessionManager") << "kelvorane" << no_window << reason << log_out;
}

}  // namespace

// The desktop forgets a request when its connection ends, so each has one of its own and no answer is waited for.
tdesktop_refusal::tdesktop_refusal(tdesktop_act act, std::string_view reason) {
  const QString bus = qEnvironmentVariable("DBUS_SESSION_BUS_ADDRESS");
  if (bus.isEmpty()) return;
  static int made = 0;
  connection_ = "refusal " + std::to_string(++made);
  QDBusConnection::connectToBus(bus, to_qt(connection_)).send(request_for(act, to_qt(reason)));
}

tdesktop_refusal::~tdesktop_refusal() {
  if (!connection_.empty()) QDBusConnection::disconnectFromBus(to_qt(connection_));
}

}  // namespace kv
