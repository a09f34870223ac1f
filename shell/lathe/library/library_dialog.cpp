#include "shell/lathe/library/library_dialog.hpp"

#include "cam/lathe/lathe_config.hpp"
#include "cam/lathe/tools/inserts.hpp"
#include "common/dialogs/data_dialog.hpp"
#include "common/dialogs/dialog_use.hpp"
#include "common/dialogs/message_box.hpp"
#include "platform/base/program.hpp"
#include "shell/lathe/lathe_commands.hpp"
#include "shell/lathe/library/tool_picture.hpp"
#include "shell/lathe/library/tool_report.hpp"
#include "shell/lathe/library/tool_sheet.hpp"
#include "shell/launching/launching.hpp"
#include "shell/window/commands.hpp"

namespace kv {
namespace {

namespace sheet = lathe_sheet;

constexpr int kind_buttons = 99, tools = 113, materials = 118, picture = 150, list_button = 190;
// So far before its combo each button stands.
enum { to_rename = 1, to_remove, to_add };

const tdialog_use use("TORBIBFER", 2219,
                      {100, 101, 102, 103, 104, 110, 111, 112, 113, 115, 116, 117, 118, 120, 122, 123,
                       124, 125, 126, 127, 128, 129, 130, 131, 133, 134, 135, 136, 137, 138, 139, 140,
                       141, 142, 143, 144, 145, 146, 147, 148, 150, 151, 155, 156, 160, 161, 190});

std::string without_outer_blanks(const std::string& text) {
  const std::size_t first = text.find_first_not_of(' ');
  return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(' ') + 1 - first);
}

class tlathe_library_dialog : public tdata_dialog {
 public:
  tlathe_library_dialog(tmain_window& main, const tlathe_tool_kinds& kinds)
      : tdata_dialog(main.ui(), main.units(), {}, use.help_context), main_(main), allowed_(kinds) {}

  std::optional<tlathe_tool_data> run() {
    if (!succeeded() || ui().run_dialog(use.name, *this) != button_ok) return {};
    main_.state<tlathe_config>().materi = library_.material_number(material_);
    return tool_.data;
  }

  void setup(tdialog& dialog) override {
    tdata_dialog::setup(dialog);
    dialog.set_text_limit(tools, 30);
    dialog.set_text_limit(materials, 30);
    for (int kind = tft_geral; kind <= tft_broca; ++kind)
      dialog.enable(kind_buttons + kind, allowed_.empty() || std::ranges::count(allowed_, kind) > 0);
    material_ = library_.lathe_material_name(main_.state<tlathe_config>().materi);
    if (material_.empty()) material_ = library_.material_name(1);
    show_first_of(allowed_.empty() ? tft_geral : allowed_.front());
  }

  bool notice(tdialog& dialog, int id, tnotice what) override {
    if (showing_) return false;
    const bool combo = id == tools || id == materials;
    if (what == tnotice::clicked) press(id);
    else if (what == tnotice::text_changed && combo) enable_controls();
    else if (what == tnotice::text_changed) change_field(id);
    else if (what == tnotice::selection_changed && combo) go_to(id, dialog.text(id));
    else if (what == tnotice::selection_changed) choose_insert();
    else if (what == tnotice::double_clicked && id == tools) dialog.click(button_ok);
    return tdata_dialog::notice(dialog, id, what);
  }

  void draw(tdialog&, int id, tcanvas& canvas) override {
    if (id == picture) draw_tool_picture(canvas, tool_.data);
    else draw_tool_diagram(canvas, tool_.data);
  }
  bool can_leave() override { return store(); }

 private:
  std::string& name_in(int combo) { return combo == tools ? name_ : material_; }
  std::string entered(int combo) { return without_outer_blanks(dialog().text(combo)); }
  bool is_current(int combo) { return !name_in(combo).empty() && entered(combo) == name_in(combo); }

  // The library's last call.
  bool succeeded() {
    main_.show_error(library_.status);
    return library_.status == 0;
  }

  void press(int id) {
    const int combo = id < tools ? tools : materials;
    if (id > kind_buttons && id <= kind_buttons + tft_broca) {
      if (store()) show_first_of(static_cast<tfertor>(id - kind_buttons));
      else dialog().check(kind_buttons + kind_, true);
    } else if (combo - id == to_remove) {
      remove_entry(combo);
    } else if (combo - id == to_add || combo - id == to_rename) {
      enter_name(combo, combo - id == to_rename);
    } else if (id >= sheet::centred && id <= sheet::by_drawing) {
      change_choice(id);
    } else if (id == list_button) {
      list_library();
    } else {
      change_field(id);
    }
  }

  void list_library() {
    constexpr int with_tabs_question = 803;
    if (!store()) return;
    const int answer = message_box(ui(), with_tabs_question, mb_yes_no | mb_question);
    send_text_to_editor(main_, tool_report(library_, ui().texts, answer == button_yes));
  }

  // --- the two lists

  void show_first_of(tfertor kind) {
    kind_ = kind;
    dialog().check(kind_buttons + kind, true);
    const std::vector<tlathe_tool_data> all = library_.lathe_tools({kind});
    name_ = !succeeded() || all.empty() ? "" : all.front().name.view();
    load();
  }

  void go_to(int combo, const std::string& name) {
    if (!store()) return;
    name_in(combo) = name;
    load();
  }

  void enter_name(int combo, bool renaming) {
    const std::string name = entered(combo);
    if (name.empty() || (!renaming && dialog().find_entry(combo, name) >= 0) || !store()) return;
    if (renaming && combo == tools) library_.rename_lathe_tool(kind_, name_, name);
    else if (renaming) library_.rename_material(material_, name);
    else if (combo == tools) library_.add_lathe_tool({.kind = kind_, .name = name});
    else library_.add_material(name);
    if (succeeded()) name_in(combo) = name;
    load();
  }

  void remove_entry(int combo) {
    constexpr int question = 6;
    if (message_box(ui(), question, mb_ok_cancel | mb_question) != button_ok || (combo == materials && !store()))
      return;
    if (combo == tools) library_.delete_lathe_tool(kind_, name_);
    else library_.delete_material(material_);
    if (succeeded()) name_in(combo) = "";
    load();
  }

  void select_names() {
    dialog().select(tools, dialog().find_entry(tools, name_));
    dialog().select(materials, dialog().find_entry(materials, material_));
    enable_controls();
  }

  void enable_controls() {
    tdialog& d = dialog();
    for (const int combo : {tools, materials}) {
      d.enable(combo - to_add, !is_current(combo));
      d.enable(combo - to_remove, is_current(combo));
      d.enable(combo - to_rename, !is_current(combo) && !name_in(combo).empty());
    }
    const bool pair = is_current(tools) && is_current(materials);
    const bool has_hands = kind_ != tft_geral || tool_.data.orientation % 2 == 0;
    for (int id = sheet::numbers; id <= sheet::by_drawing; ++id) {
      const bool hand = id == sheet::first_hand || id == sheet::second_hand;
      d.enable(id, is_cutting_field(id) ? pair : is_current(tools) && (!hand || has_hands));
    }
    d.enable(button_ok, pair);
  }

  // --- the tool

  static bool is_cutting_field(int id) { return id >= sheet::first_cutting && id <= sheet::last_cutting; }

  void load() {
    tdialog& d = dialog();
    showing_ = true;
    tool_ = {{.kind = kind_}, library_.read_lathe_tool(kind_, name_, material_).cutting};
    d.clear_entries(tools);
    for (const tlathe_tool_data& tool : library_.lathe_tools({kind_})) {
      d.add_entry(tools, tool.name.view());
      if (tool.name.view() == name_) tool_.data = tool;
    }
    d.clear_entries(materials);
    for (const std::string& material : library_.lathe_materials()) d.add_entry(materials, material);
    for (const tfield& field : sheet::fields(tool_)) show_field(field, d, units(), ui().texts);
    sheet::show_choices(d, tool_.data);
    sheet::lay_out(d, tool_, ui().texts, units());
    list_inserts();
    select_names();
    d.repaint(picture);
    showing_ = tool_changed_ = cutting_changed_ = false;
  }

  void list_inserts() {
    const bool by_code = tool_.data.insert_by_code;
    inserts_ = by_code ? iso_insert_codes() : list_program_files("bib", "*.kvr");
    dialog().clear_entries(sheet::insert_list);
    for (std::string& insert : inserts_) {
      if (!by_code) insert.erase(insert.rfind('.'));
      const int entry = dialog().add_entry(
          sheet::insert_list,
          by_code ? insert.substr(0, 1) + "xxx-" + insert.substr(1, 2) + "xx" + insert.substr(3) : insert);
      if (insert == tool_.data.insert.view()) dialog().select(sheet::insert_list, entry);
    }
  }

  void choose_insert() {
    const int entry = dialog().selected(sheet::insert_list);
    if (entry < 0) return;
    tool_.data.insert = inserts_[entry];
    tool_changed_ = true;
    dialog().repaint(picture);
  }

  void change_choice(int id) {
    sheet::take_choices(dialog(), tool_.data);
    tool_changed_ = true;
    sheet::lay_out(dialog(), tool_, ui().texts, units());
    if (id >= sheet::by_code) list_inserts();
    for (const tfield& field : sheet::fields(tool_))
      if (id == sheet::by_drawing && field.control >= sheet::last_measure - 1)
        show_field(field, dialog(), units(), ui().texts);
    enable_controls();
    dialog().repaint(picture);
  }

  // The picture follows a measure as long as that makes sense.
  void change_field(int id) {
    if (id < sheet::numbers || id > sheet::last_measure) return;
    (is_cutting_field(id) ? cutting_changed_ : tool_changed_) = true;
    tlathe_library_tool typed = tool_;
    for (const tfield& field : sheet::fields(typed))
      if (field.control == id && id >= sheet::first_measure && read_field(field, dialog(), units()) == 0) tool_ = typed;
    dialog().repaint(picture);
  }

  bool read_fields() {
    tlathe_library_tool typed = tool_;
    for (const tfield& field : sheet::fields(typed)) {
      if (material_.empty() && is_cutting_field(field.control)) continue;
      if (const int error = read_field(field, dialog(), units())) {
        select_names();
        return refuse(error, field.control);
      }
    }
    tlathe_tool_data& t = typed.data;
    if (const auto insert = t.kind == tft_geral && t.insert_by_code ? iso_insert(t.insert.view()) : std::nullopt) {
      t.nose_radius = static_cast<float>(insert->nose_radius);
      t.included_angle = static_cast<float>(insert->included_angle);
    }
    tool_ = typed;
    return true;
  }

  // False when the dialog must stay with this tool and material.
  bool store() {
    if (name_.empty() || !(tool_changed_ || cutting_changed_)) return true;
    if (!read_fields()) return false;
    if (tool_changed_) library_.update_lathe_tool(tool_.data);
    bool stored = !tool_changed_ || succeeded();
    if (stored && cutting_changed_ && !material_.empty()) {
      library_.store_lathe_technology(kind_, name_, material_, tool_.cutting);
      stored = succeeded();
    }
    if (stored) tool_changed_ = cutting_changed_ = false;
    else load();
    return stored;
  }

  tmain_window& main_;
  const tlathe_tool_kinds allowed_;
  tlathe_tool_library library_;
  tfertor kind_ = tft_geral;
  std::string name_, material_;  // empty = none
  tlathe_library_tool tool_;
  std::vector<std::string> inserts_;  // the codes or drawings of the list
  bool showing_ = false, tool_changed_ = false, cutting_changed_ = false;
};

const tcommands commands{{lathe_commands + ct_bib_fer, [](tmain_window& main) { choose_lathe_tool(main, {}); }}};

}  // namespace

std::optional<tlathe_tool_data> choose_lathe_tool(tmain_window& main, const tlathe_tool_kinds& kinds) {
  return tlathe_library_dialog(main, kinds).run();
}

}  // namespace kv
