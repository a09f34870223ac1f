#include "companions/transfer/engine/peripherals.hpp"

#include "common/faults.hpp"
#include "common/text/format.hpp"
#include "platform/base/faults.hpp"
#include "platform/base/settings.hpp"
#include "platform/ports/com_ports.hpp"
#include "platform/ports/serial_port.hpp"
#include "platform/ports/tcp_port.hpp"

#include <type_traits>
#include <utility>

namespace kv {
namespace {

constexpr auto root = tsettings_root::machine;

// As flow control is stored: its kind, and for hardware the lines of each direction.
enum { no_handshake, hardware_handshake, software_handshake };
enum { by_cts = 1, by_dsr };

// Calls `each` with the name and the field of every setting that is stored as the number that it is.
template <class Settings, class Each>
void for_numbers(Settings& settings, Each each) {
  each("porta", settings.port);
  each("NVT", settings.nvt);
  each("Cr", settings.cr);
  each("CrLf", settings.crlf_first);
  each("velocidade", settings.baud);
  each("palavra", settings.data_bits);
  each("stop", settings.stop_bits);
  each("Espaco", settings.blank_cm);
  each("paridade", settings.parity);
  each("codigo", settings.code);
  each("Caractere final", settings.final_char);
  each("PortaIP", settings.tcp_port);
}

thandshake read_flow(const std::string& key) {
  const auto kind = read_setting(root, key, "handshake").number();
  if (kind == software_handshake) return thandshake::xon;
  if (kind != hardware_handshake) return thandshake::none;
  return read_setting(root, key, "transmissao").number() == by_dsr ? thandshake::hard_dsr : thandshake::hard_cts;
}

using tvalues = std::vector<std::pair<const char*, tsetting>>;

tvalues flow_values(thandshake flow) {
  if (flow == thandshake::none) return {{"handshake", tsetting(no_handshake)}};
  if (flow == thandshake::xon) return {{"handshake", tsetting(software_handshake)}};
  const tsetting lines(flow == thandshake::hard_dsr ? by_dsr : by_cts);
  return {{"handshake", tsetting(hardware_handshake)}, {"recepcao", lines}, {"transmissao", lines}};
}

}  // namespace

tline_settings tperipheral_settings::line() const {
  return {.bit_rate = baud < bit_rates.size() ? bit_rates[baud] : 0,
          .data_bits = data_bits + 5,
          .parity = parity,
          .stop_bits = stop_bits,
          .flow = flow};
}

std::unique_ptr<tport> open_port(const tperipheral_settings& settings) {
  if (settings.port == no_port || settings.port > tcp_ip) return nullptr;
  if (settings.port != tcp_ip) return open_serial_port(com_port_device(settings.port), settings.line());
  ttcp_peer peer{.address = settings.ip, .port = settings.tcp_port};
  if (settings.nvt) peer.line = settings.line();
  return open_tcp_port(peer);
}

std::string port_name(const tperipheral_settings& settings) {
  if (settings.port == tcp_ip) return settings.ip + ":" + int_to_str(settings.tcp_port);
  return "COM" + int_to_str(settings.port) + " (" + com_port_device(settings.port).text() + ")";
}

tperipherals::tperipherals(ttransfer_mode mode)
    : key_(std::string(settings_base) + (mode == ttransfer_mode::tape ? "\\Perfuracao" : "\\Comunicacao")) {}

std::string tperipherals::key_of(std::string_view name) const { return key_ + "\\" + std::string(name); }

std::vector<std::string> tperipherals::names() const { return settings_subkeys(root, key_); }

std::string tperipherals::last_used() const { return read_setting(root, key_, "ultimo").text().value_or(""); }

tperipheral_settings tperipherals::load(std::string_view name) const {
  const std::string key = key_of(name);
  tperipheral_settings settings;
  for_numbers(settings, [&](const char* value, auto& field) {
    if (const auto number = read_setting(root, key, value).number())
      field = static_cast<std::remove_reference_t<decltype(field)>>(*number);
  });
  settings.flow = read_flow(key);
  settings.ip = read_setting(root, key, "IP").text().value_or(settings.ip).substr(0, longest_address);
  return settings;
}

int tperipherals::save(std::string_view name, const tperipheral_settings& settings) {
  if (name.empty() || name.find('\\') != name.npos) return fault::value_out_of_range;
  tvalues values = flow_values(settings.flow);
  values.emplace_back("IP", tsetting(settings.ip));
  for_numbers(settings, [&](const char* value, auto field) { values.emplace_back(value, static_cast<int>(field)); });
  for (const auto& [value, setting] : values)
    if (write_setting(root, key_of(name), value, setting) != 0) return fault::settings_denied;
  return set_last_used(name);
}

int tperipherals::remove(std::string_view name) {
  if (name.empty()) return fault::value_out_of_range;  // it would take the whole list along
  const tperipheral_settings before = load(name);
  if (erase_settings_key(root, key_of(name)) == 0) return set_last_used("");
  // The administrator's stays, and so must what this user had changed in it.
  if (load(name) != before) save(name, before);
  return fault::settings_denied;
}

int tperipherals::set_last_used(std::string_view name) {
  return write_setting(root, key_, "ultimo", tsetting(name)) == 0 ? 0 : fault::settings_denied;
}

}  // namespace kv
