// Every dialog, whatever shows it.
#include "platform/base/letters.hpp"
#include "platform/base/words.hpp"
#include "platform/dialogs/dialog_view.hpp"
#include "platform/dialogs/entry_order.hpp"

#include <algorithm>
#include <deque>
#include <optional>
#include <utility>

namespace kv {

namespace {

struct tentry {
  std::string text;
  std::intptr_t value = 0;
  bool selected = false;
};

// A control, a group, or the caption, unit or "?" button of a field.
struct tpart {
  tcontrol kind = tcontrol::label;
  int id = 0;
  const tpart* owner = nullptr;  // the group or field that it is shown and enabled with
  std::string text;
  bool shown = true, enabled = true, checked = false;
  bool read_only = false, sorted = false, multi_select = false;
  bool one_line = true;
  int limit = 0;   // characters, 0 = none
  int choice = 0;  // radio buttons with the same number exclude each other
  int partner = 0;
  int position = 0, minimum = 0, maximum = 0;
  std::vector<tentry> entries;
  int selected = -1, top = 0;

  bool has(int entry) const { return entry >= 0 && entry < std::ssize(entries); }
  bool takes_text() const { return kind == tcontrol::edit || kind == tcontrol::editable_combo; }
  bool takes_focus() const {
    return kind != tcontrol::label && kind != tcontrol::picture && kind != tcontrol::drawn && kind != tcontrol::updown;
  }
};

bool visible_with_owners(const tpart* part) {
  while (part && part->shown) part = part->owner;
  return !part;
}

bool enabled_with_owners(const tpart* part) {
  while (part && part->enabled) part = part->owner;
  return !part;
}

bool usable(const tpart* part) { return part && visible_with_owners(part) && enabled_with_owners(part); }

bool excludes(const tpart& a, const tpart& b) {
  return a.kind == tcontrol::radio && b.kind == tcontrol::radio && a.choice == b.choice;
}

// What is left when a part of a text is taken out; the program may have put in more than can be typed.
bool is_shortened(std::string_view text, std::string_view before) {
  auto differs = std::ranges::mismatch(text, before).in1;
  return text.size() < before.size() && before.ends_with(std::string_view(differs, text.end()));
}

// The state of every dialog, and what becomes of it by the program and the operator.
class tdialog_model : public tviewed_dialog {
 public:
  tdialog_model(const tdialog_description& description, tdialog_program& program, tdialog_view& view)
      : program_(program), view_(view), caption_(description.caption) {
    add_item(description.content, nullptr);
    for (const tcontrol_description& button : description.buttons) add_control(button, nullptr);
    choose_first_buttons();
  }

  void open() override {
    program_.setup(*this);
    if (focused_ != 0 || result_) return;
    auto first = std::ranges::find_if(parts_, [](const tpart& p) { return p.takes_focus() && usable(&p); });
    if (first != parts_.end()) move_focus(*first);
  }
  std::optional<int> result() const override { return result_; }

  std::string caption() const override { return caption_; }
  void set_caption(std::string_view caption) override {
    caption_ = caption;
    view_.caption_changed();
  }

  bool has(int id) const override { return find(id); }
  bool visible(int id) const override { return find(id) && visible_with_owners(find(id)); }
  bool enabled(int id) const override { return find(id) && enabled_with_owners(find(id)); }
  void show(int id, bool visible) override {
    tpart* part = find(id);
    if (part && std::exchange(part->shown, visible) != visible) view_.usable_changed();
  }
  void enable(int id, bool enabled) override {
    tpart* part = find(id);
    if (part && std::exchange(part->enabled, enabled) != enabled) view_.usable_changed();
  }

  std::string text(int id) const override {
    const tpart* part = find(id);
    if (!part || part->kind == tcontrol::list) return {};
    return part->kind == tcontrol::combo ? entry_text(id, part->selected) : part->text;
  }
  void set_text(int id, std::string_view text) override {
    tpart* part = find(id);
    if (part && part->kind != tcontrol::combo) change_text(*part, text);
  }
  void set_text_limit(int id, int characters) override {
    if (tpart* part = find(id)) part->limit = characters;
  }
  void select_all(int id) override { view_.select_text(id); }
  void focus(int id) override {
    tpart* part = find(id);
    if (usable(part) && part->takes_focus()) move_focus(*part);
  }
  int focused() const override { return focused_; }
  void paste_into(int id) override { enter_text(id, view_.clipboard()); }

  bool checked(int id) const override { return find(id) && find(id)->checked; }
  void check(int id, bool checked) override {
    tpart* part = find(id);
    if (!part) return;
    if (checked && part->kind == tcontrol::radio)
      for (tpart& other : parts_)
        if (&other != part && excludes(other, *part)) set_checked(other, false);
    set_checked(*part, checked);
  }

  int count(int id) const override { return find(id) ? static_cast<int>(find(id)->entries.size()) : 0; }
  int add_entry(int id, std::string_view text, std::intptr_t value) override {
    tpart* part = find(id);
    if (!part) return -1;
    auto place = part->entries.end();
    if (part->sorted) place = std::ranges::upper_bound(part->entries, text, entry_before, &tentry::text);
    int entry = static_cast<int>(place - part->entries.begin());
    part->entries.insert(place, {std::string(text), value});
    if (entry <= part->selected) ++part->selected;
    view_.entry_added(id, entry);
    return entry;
  }
  void remove_entry(int id, int entry) override {
    tpart* part = find(id);
    if (!part || !part->has(entry)) return;
    bool was_selected = part->selected == entry;
    part->entries.erase(part->entries.begin() + entry);
    if (was_selected) part->selected = -1;
    if (part->selected > entry) --part->selected;
    view_.entry_removed(id, entry);
  }
  void clear_entries(int id) override {
    tpart* part = find(id);
    if (!part) return;
    part->entries.clear();
    part->selected = -1;
    part->top = 0;
    view_.entries_cleared(id);
    if (part->kind == tcontrol::editable_combo) change_text(*part, {});
  }
  std::string entry_text(int id, int entry) const override {
    const tpart* part = find(id);
    return part && part->has(entry) ? part->entries[static_cast<std::size_t>(entry)].text : std::string();
  }
  std::intptr_t entry_value(int id, int entry) const override {
    const tpart* part = find(id);
    return part && part->has(entry) ? part->entries[static_cast<std::size_t>(entry)].value : 0;
  }
  int find_entry(int id, std::string_view text) const override {
    const tpart* part = find(id);
    if (!part) return -1;
    auto found = std::ranges::find_if(part->entries, [&](const tentry& entry) { return same_name(entry.text, text); });
    return found == part->entries.end() ? -1 : static_cast<int>(found - part->entries.begin());
  }
  int selected(int id) const override { return find(id) ? find(id)->selected : -1; }
  void select(int id, int entry) override {
    tpart* part = find(id);
    if (!part) return;
    if (!part->has(entry)) entry = -1;
    for (tentry& other : part->entries) other.selected = false;
    if (entry >= 0) part->entries[static_cast<std::size_t>(entry)].selected = true;
    part->selected = entry;
    view_.selection_changed(id);
    if (part->kind == tcontrol::editable_combo) change_text(*part, entry_text(id, entry), entry);
  }
  bool entry_selected(int id, int entry) const override {
    const tpart* part = find(id);
    if (!part || !part->has(entry)) return false;
    return part->multi_select ? part->entries[static_cast<std::size_t>(entry)].selected : part->selected == entry;
  }
  void select_entry(int id, int entry, bool selected) override {
    tpart* part = find(id);
    if (!part || !part->has(entry)) return;
    if (!part->multi_select) return select(id, selected ? entry : part->selected == entry ? -1 : part->selected);
    part->entries[static_cast<std::size_t>(entry)].selected = selected;
    part->selected = entry;
    view_.entry_selection_changed(id, entry);
  }
  int top_entry(int id) const override { return find(id) ? view_.top_entry(id, find(id)->top) : 0; }
  void set_top_entry(int id, int entry) override {
    tpart* part = find(id);
    if (!part) return;
    part->top = std::clamp(entry, 0, std::max(0, count(id) - 1));
    view_.set_top_entry(id, part->top);
  }

  int position(int id) const override {
    const tpart* part = find(id);
    if (!part) return -1;
    auto typed = number_of<int>(text(part->partner));
    return typed ? std::clamp(*typed, part->minimum, part->maximum) : part->position;
  }
  void set_position(int id, int position) override {
    tpart* part = find(id);
    if (!part) return;
    part->position = std::clamp(position, part->minimum, part->maximum);
    view_.position_changed(id);
    set_text(part->partner, std::to_string(part->position));
  }

  void set_picture(int id, std::string_view name) override { view_.set_picture(id, name); }
  void repaint(int id) override { view_.draw(id); }

  void end(int result) override {
    if (result_) return;
    result_ = result;
    view_.ended();
  }
  twindow* window() override { return view_.dialog_window(); }

  void click(int id) override {
    if (result_ || (find(id) ? !go_to(id) : id != 2)) return;
    tcontrol kind = find(id) ? find(id)->kind : tcontrol::button;
    if (kind == tcontrol::check) check(id, !checked(id));
    if (kind == tcontrol::radio) check(id, true);
    bool tells =
        kind == tcontrol::button || kind == tcontrol::check || kind == tcontrol::radio || kind == tcontrol::drawn;
    if (!tells || program_.notice(*this, id, tnotice::clicked) || result_) return;
    if (id == 2 || (id == 1 && program_.can_close(*this))) end(id);
  }
  void double_click(int id) override {
    if (!result_ && go_to(id) && selected(id) >= 0) program_.notice(*this, id, tnotice::double_clicked);
  }
  void type(int id, std::string_view text) override {
    if (!result_ && go_to(id)) enter_text(id, text);
  }
  void choose(int id, int entry) override {
    if (result_ || !go_to(id)) return;
    tpart& part = *find(id);
    if (part.kind == tcontrol::updown || part.kind == tcontrol::scroll_bar) return scroll(part, entry);
    if (!part.has(entry)) return;
    bool changes = part.selected != entry || std::ranges::count(part.entries, true, &tentry::selected) != 1;
    select(id, entry);
    if (changes) program_.notice(*this, id, tnotice::selection_changed);
  }
  void choose_also(int id, int entry) override {
    if (result_ || !go_to(id) || !find(id)->multi_select || !find(id)->has(entry)) return;
    select_entry(id, entry, !entry_selected(id, entry));
    program_.notice(*this, id, tnotice::selection_changed);
  }

 private:
  const tpart* find(int id) const {
    if (id == 0) return nullptr;
    auto found = std::ranges::find(parts_, id, &tpart::id);
    return found == parts_.end() ? nullptr : &*found;
  }
  tpart* find(int id) { return const_cast<tpart*>(std::as_const(*this).find(id)); }

  tpart& add(tcontrol kind, int id, const tpart* owner, const std::string& text) {
    return parts_.emplace_back(tpart{.kind = kind, .id = id, .owner = owner, .text = text});
  }

  void add_item(const tdialog_item& item, const tpart* owner) {
    if (item.kind == tdialog_item::tkind::control) return add_control(item.control, owner);
    if (item.kind == tdialog_item::tkind::group) owner = &add(tcontrol::label, item.id, owner, item.caption);
    for (const tdialog_item& inner : item.items) add_item(inner, owner);
  }

  void add_control(const tcontrol_description& control, const tpart* owner) {
    tpart& part = add(control.kind, control.id, owner, control.caption);
    if (part.takes_text()) part.text.clear();
    part.shown = !control.hidden;
    part.enabled = !control.disabled;
    part.checked = control.checked;
    part.read_only = control.read_only;
    part.sorted = control.sorted;
    part.multi_select = control.multi_select;
    part.one_line = control.lines <= 1;
    part.choice = control.choice;
    part.partner = control.partner;
    part.position = part.minimum = control.minimum;
    part.maximum = control.maximum;
    for (const std::string& entry : control.entries) add_entry(control.id, entry, 0);
    if (control.caption_id != 0) add(tcontrol::label, control.caption_id, &part, control.caption);
    if (control.unit_id != 0) add(tcontrol::label, control.unit_id, &part, control.unit);
    if (control.pick_id != 0) add(tcontrol::button, control.pick_id, &part, "?");
  }

  void choose_first_buttons() {
    for (tpart& part : parts_) {
      auto on = [&](const tpart& other) { return excludes(other, part) && other.checked; };
      if (part.kind == tcontrol::radio && std::ranges::none_of(parts_, on)) part.checked = true;
    }
  }

  void set_checked(tpart& part, bool checked) {
    if (std::exchange(part.checked, checked) != checked) view_.check_changed(part.id);
  }

  void change_text(tpart& part, std::string_view text, int selected = -1) {
    if (part.text == text) return;
    part.text = text;
    if (part.takes_text()) part.selected = selected;
    view_.text_changed(part.id);
    if (!part.takes_text()) return;
    program_.notice(*this, part.id, tnotice::text_changed);
  }

  // What typing and pasting can put into a field.
  void enter_text(int id, std::string_view text) {
    tpart* part = find(id);
    if (!part || !part->takes_text() || part->read_only) return;
    if (part->one_line) text = text.substr(0, text.find_first_of("\r\n"));
    if (part->limit > 0 && !is_shortened(text, part->text))
      text = text.substr(0, static_cast<std::size_t>(part->limit));
    if (part->text != text) return change_text(*part, text);
    view_.text_changed(id);  // takes back what was typed into a full field
    program_.notice(*this, id, tnotice::text_changed);
  }

  void scroll(tpart& part, int to) {
    int before = position(part.id);
    set_position(part.id, to);
    if (part.position != before) program_.notice(*this, part.id, tnotice::scrolled);
  }

  // The operator turns to a control; false when that is not possible.
  bool go_to(int id) {
    tpart* part = find(id);
    if (!usable(part)) return false;
    if (part->takes_focus()) move_focus(*part);
    return !result_ && usable(part);
  }

  void move_focus(const tpart& part) {
    if (focused_ == part.id) return;
    int before = std::exchange(focused_, part.id);
    view_.focus_changed();
    if (before != 0) program_.notice(*this, before, tnotice::left);
    if (focused_ == part.id) program_.notice(*this, part.id, tnotice::focused);
  }

  tdialog_program& program_;
  tdialog_view& view_;
  std::string caption_;
  std::deque<tpart> parts_;  // which point at each other
  int focused_ = 0;
  std::optional<int> result_;
};

}  // namespace

std::unique_ptr<tviewed_dialog> make_viewed_dialog(const tdialog_description& description, tdialog_program& program,
                                                   tdialog_view& view) {
  return std::make_unique<tdialog_model>(description, program, view);
}

}  // namespace kv
