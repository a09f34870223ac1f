#include "platform/ports/com_ports.hpp"

#include "platform/files/user_folders.hpp"

#include <filesystem>
#include <fstream>
#include <optional>
#include <string>

namespace kv {
namespace {

constexpr int first_usb_port = 33, first_modem_port = 49;

std::optional<tpath> linked_device(int number) {
  const std::filesystem::path link = (user_data_folder() / "ports" / ("COM" + std::to_string(number))).native();
  std::error_code failed;
  const std::filesystem::path device = std::filesystem::read_symlink(link, failed);
  return failed ? std::nullopt : std::optional(tpath(link.parent_path() / device));
}

std::string usual_name(int number) {
  if (number >= first_modem_port) return "ttyACM" + std::to_string(number - first_modem_port);
  if (number >= first_usb_port) return "ttyUSB" + std::to_string(number - first_usb_port);
  return "ttyS" + std::to_string(number - 1);
}

// The system makes devices for built-in ports whether the computer has them or not; those without are of type 0.
bool has_uart(const std::string& name) {
  int type = 0;
  std::ifstream("/sys/class/tty/" + name + "/type") >> type;
  return type != 0;
}

}  // namespace

tpath com_port_device(int number) { return linked_device(number).value_or(tpath("/dev") / usual_name(number)); }

bool com_port_exists(int number) {
  if (linked_device(number)) return true;
  std::error_code ignored;
  return std::filesystem::exists(com_port_device(number).native(), ignored) &&
         (number >= first_usb_port || has_uart(usual_name(number)));
}

}  // namespace kv
