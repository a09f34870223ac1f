#include "companions/transfer/window/port_dialog.hpp"

#include "common/dialogs/dialog_use.hpp"
#include "common/dialogs/helped_dialog.hpp"
#include "common/text/format.hpp"
#include "common/text/numbers.hpp"
#include "platform/base/words.hpp"
#include "platform/ports/com_ports.hpp"

#include <limits>
#include <type_traits>

namespace kv {
namespace {

enum tcontrols {
  port_list = 101,
  baud_list,
  data_bits_list,
  parity_list,
  stop_bits_list,
  code_list,
  final_list,
  flow_list,
  blank_field = 111,
  nvt_check,
  address_field,
  tcp_port_field,
  address_caption,
  tcp_port_caption,
  crlf_first_check = 120,
  crlf_radio = 125,
  lf_radio
};
constexpr int text_none = 387, text_odd = 388, text_even = 389;
constexpr int longest_number = 6;

std::vector<int> controls_with(int own) {
  return {port_list, baud_list, data_bits_list, parity_list,    stop_bits_list,  code_list,        final_list,
          flow_list, nvt_check, address_field,  tcp_port_field, address_caption, tcp_port_caption, crlf_radio,
          lf_radio,  own};
}
const tdialog_use serial_use("CFGSERIAL", 1100, controls_with(crlf_first_check));
const tdialog_use tape_use("CFGPERFUR", 1101, controls_with(blank_field));

// Calls `each` with every list whose entries are the values of a field, and that field.
template <class Each>
void for_lists(tperipheral_settings& settings, Each each) {
  each(baud_list, settings.baud);
  each(data_bits_list, settings.data_bits);
  each(parity_list, settings.parity);
  each(stop_bits_list, settings.stop_bits);
  each(code_list, settings.code);
  each(final_list, settings.final_char);
  each(flow_list, settings.flow);
}

std::string character_name(int code) {
  if (code <= 26) return {'^', static_cast<char>('@' + code)};
  return code < ' ' ? "#" + int_to_str(code) : std::string(1, static_cast<char>(code));
}

template <class T>
T typed_number(const tdialog& dialog, int id, T otherwise) {
  const int number = text_to_int(trimmed(dialog.text(id))).value_or(-1);
  return number >= 0 && number <= std::numeric_limits<T>::max() ? static_cast<T>(number) : otherwise;
}

class tport_config_dialog : public thelped_dialog {
 public:
  tport_config_dialog(const tui_texts& texts, int help_context, std::string_view name,
                      const tperipheral_settings& first)
      : thelped_dialog(help_context), settings(first), texts_(texts), name_(name) {}

  void setup(tdialog& dialog) override {
    dialog.set_caption(dialog.caption() + " - " + name_);
    list_ports(dialog);
    list_values(dialog);
    for_lists(settings, [&](int list, auto field) { dialog.select(list, static_cast<int>(field)); });
    dialog.check(crlf_first_check, settings.crlf_first);
    dialog.check(settings.cr ? crlf_radio : lf_radio, true);
    dialog.check(nvt_check, settings.nvt);
    dialog.set_text(blank_field, int_to_str(settings.blank_cm));
    dialog.set_text(address_field, settings.ip);
    dialog.set_text(tcp_port_field, int_to_str(settings.tcp_port));
    dialog.set_text_limit(address_field, longest_address);
    for (const int field : {blank_field, tcp_port_field}) dialog.set_text_limit(field, longest_number);
    enable_controls(dialog);
  }

  bool can_close(tdialog& dialog) override {
    settings.blank_cm = typed_number<std::uint8_t>(dialog, blank_field, 40);
    settings.crlf_first = dialog.checked(crlf_first_check);
    settings.cr = dialog.checked(crlf_radio);
    settings.ip = trimmed(dialog.text(address_field));
    settings.tcp_port = typed_number<std::uint16_t>(dialog, tcp_port_field, 4000);
    return true;
  }

  tperipheral_settings settings;

 private:
  void react(tdialog& dialog, int id, tnotice what) override {
    if (what == tnotice::clicked) settings.nvt = dialog.checked(nvt_check);
    if (what == tnotice::selection_changed) take_selection(dialog, id);
    enable_controls(dialog);
  }

  void take_selection(const tdialog& dialog, int id) {
    if (id == port_list) settings.port = static_cast<std::uint8_t>(dialog.entry_value(id, dialog.selected(id)));
    for_lists(settings, [&](int list, auto& field) {
      if (list == id) field = static_cast<std::remove_reference_t<decltype(field)>>(dialog.selected(id));
    });
  }

  void list_ports(tdialog& dialog) const {
    const auto add = [&](const std::string& text, int port) {
      const int entry = dialog.add_entry(port_list, text, port);
      if (port == settings.port && port != no_port) dialog.select(port_list, entry);
    };
    add(ui_text(texts_, text_none), no_port);
    for (std::uint8_t port = 1; port <= last_com_port; ++port)
      if (com_port_exists(port)) add(port_name({.port = port}), port);
    add("TCP/IP", tcp_ip);
  }

  void list_values(tdialog& dialog) const {
    const std::string none = ui_text(texts_, text_none);
    for (const int rate : bit_rates) dialog.add_entry(baud_list, int_to_str(rate));
    for (const int text : {text_none, text_odd, text_even}) dialog.add_entry(parity_list, ui_text(texts_, text));
    for (const char* flow : {none.c_str(), "Xon/Xoff", "Hardware (CTS/RTS)", "Hardware (DSR/DTR)"})
      dialog.add_entry(flow_list, flow);
    dialog.add_entry(final_list, "<" + none + ">");
    for (int code = 1; code <= 127; ++code) dialog.add_entry(final_list, character_name(code));
  }

  void enable_controls(tdialog& dialog) const {
    const bool has_port = settings.port != no_port, tcp = settings.port == tcp_ip;
    for (int id = nvt_check; id <= tcp_port_caption; ++id) dialog.enable(id, tcp);
    for (const int id : {baud_list, data_bits_list, parity_list, stop_bits_list, flow_list})
      dialog.enable(id, has_port && (!tcp || settings.nvt));
    for (const int id : {code_list, final_list, crlf_first_check, crlf_radio, lf_radio}) dialog.enable(id, has_port);
  }

  const tui_texts& texts_;
  const std::string name_;
};

}  // namespace

std::optional<tperipheral_settings> configure_port(tui& ui, ttransfer_mode mode, std::string_view name,
                                                   const tperipheral_settings& settings) {
  const tdialog_use& use = mode == ttransfer_mode::tape ? tape_use : serial_use;
  tport_config_dialog dialog(ui.texts, use.help_context, name, settings);
  return ui.run_dialog(use.name, dialog) == button_ok ? std::optional(dialog.settings) : std::nullopt;
}

}  // namespace kv
