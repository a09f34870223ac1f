#include "shell/sequences/modifiers.hpp"

#include "common/dialogs/data_form.hpp"
#include "common/text/format.hpp"

#include <cmath>
#include <deque>

namespace kv {

namespace {

constexpr int first_edit = 100;
constexpr int milling_help = 1010, wire_help = 1011, lathe_help = 1012;
constexpr int machine_help = 0;  // that of the sequence's kind of machine

// So many values in one edit. Only the first value of an item is ever a whole number.
struct tedit {
  int count;
  tquantity quantity = tquantity::length;
  trange range{-10000, 10000};
};
constexpr tedit layer{1, tquantity::plain, {1, 99}}, one_angle{1, tquantity::angle, any_angle};
constexpr tedit two_as_shown{2, tquantity::length, {-10000, 10000, true}};

struct tmodifier_form {
  std::vector<tseq_type> kinds;
  std::string_view dialog;
  int help;
  std::vector<tedit> edits;
};

const std::vector<tmodifier_form> forms{
    {{sq_pot}, "SEQ_PT", milling_help, {{3}}},
    {{sq_pla}, "SEQ_PS", milling_help, {{2}}},
    {{sq_dis}, "SEQ_DS", milling_help, {{1}}},
    {{sq_blc}, "SEQ_BU", machine_help, {{3}, {3}}},
    {{sq_pon}, "SEQ_PTT", wire_help, {{2}}},
    {{sq_ref}, "SEQ_PR", wire_help, {{2}}},
    {{sq_pos}, "SEQ_PP", wire_help, {{2}}},
    {{sq_mz}, "SEQ_MZ", wire_help, {{2}}},
    {{sq_post}, "SEQ_POST", lathe_help, {{1}}},
    {{sq_cota}, "SEQ_2OP", lathe_help, {{1}}},
    {{sq_tar}, "SEQ_TU", lathe_help, {{3}}},
    {{sq_fun}, "SEQ_FU", lathe_help, {layer}},
    {{sq_pxyc, sq_rxyc}, "SEQ_PXYC", lathe_help, {{1}}},
    {{sq_pyxc, sq_ryxc}, "SEQ_PYXC", lathe_help, {{1}}},
    {{sq_orig}, "SEQ_PORIG", machine_help, {{2}}},
    {{sq_rrot}, "SEQ_RROT", milling_help, {{1, tquantity::plain, {1, 3600}}, one_angle, one_angle}},
    {{sq_prot}, "SEQ_PROT", milling_help, {one_angle}},
    {{sq_sblc}, "SEQ_SBLC", milling_help, {layer, two_as_shown}},
    {{sq_folg}, "SEQ_FOLG", milling_help, {{1, tquantity::length, {-2, 2}}}},
    {{sq_pocp}, "SEQ_POCP", milling_help, {two_as_shown}},
    {{sq_recp}, "SEQ_RECP", milling_help, {two_as_shown}},
    {{sq_tope}, "SEQ_TOPE", milling_help, {{1, tquantity::plain, {0, 99}}, two_as_shown}},
};

const tmodifier_form* form_of(tseq_type kind) {
  for (const tmodifier_form& form : forms)
    if (std::ranges::count(form.kinds, kind) > 0) return &form;
  return nullptr;
}

int help_of(const tmodifier_form& form, tmaq machine) {
  if (form.help != machine_help) return form.help;
  return machine == maq_erosao ? wire_help : machine == maq_torno ? lathe_help : milling_help;
}

struct tvalues {
  std::array<float, 6> reals{};
  int whole = 0;  // in place of the first
};

tfields fields_of(const tmodifier_form& form, tvalues& values) {
  tfields fields;
  auto next = values.reals.begin();
  for (const tedit& edit : form.edits) {
    std::vector<tfield_value> bound;
    for (int n = 0; n < edit.count; ++n, ++next) {
      if (edit.quantity == tquantity::plain) bound.emplace_back(field::whole(values.whole, edit.range));
      else bound.emplace_back(treal_value{tvariable<double>(*next), edit.range, length_decimals, edit.quantity});
    }
    fields.emplace_back(first_edit + static_cast<int>(fields.size()), bound.front());
    fields.back().binding = std::move(bound);
  }
  return fields;
}

const std::deque<tdialog_use> uses = [] {
  static tvalues none;
  std::deque<tdialog_use> all;
  for (const tmodifier_form& form : forms)
    all.emplace_back(form.dialog, help_of(form, maq_fresa), std::vector<int>(),
                     [&form] { return fields_of(form, none); });
  return all;
}();

std::string value_text(double value, tquantity quantity, const tdisplay_units& units) {
  if (quantity == tquantity::plain) return real_to_str(value, 0);
  return real_to_str(value / (quantity == tquantity::angle ? units.angle : units.length), units.length_decimals);
}

}  // namespace

std::vector<tseq_type> modifiers_of(tmaq machine) {
  if (machine == maq_fresa)
    return {sq_pot, sq_pla, sq_dis, sq_blc, sq_comm, sq_orig, sq_prot, sq_rrot, sq_frot, sq_para, sq_sblc};
  if (machine == maq_erosao)
    return {sq_blc, sq_ref,  sq_pos,  sq_ret,  sq_des,  sq_scf,  sq_scfu, sq_ccf,  sq_notd, sq_nota,
            sq_mz,  sq_comm, sq_orig, sq_prot, sq_rrot, sq_frot, sq_sblc, sq_folg, sq_noth};
  return {sq_pon,  sq_post, sq_cota, sq_tar, sq_fun, sq_pdir, sq_pxy,  sq_pyx,  sq_pxyc, sq_pyxc, sq_comm,
          sq_orig, sq_para, sq_rdir, sq_rxy, sq_ryx, sq_rxyc, sq_ryxc, sq_pocp, sq_recp, sq_tope};
}

std::string modifier_line(const tui_texts& texts, const tdisplay_units& units, const tseq_item& item) {
  const int kind = item.kind();
  std::string line = "@";
  line += ui_text(texts, kind < sq_pocp ? 448 + kind : 735 + kind - sq_pocp);
  const tmodifier_form* form = form_of(item.kind());
  if (!form) return line;
  int slot = 0;
  for (const tedit& edit : form->edits) {
    for (int n = 0; n < edit.count; ++n) {
      line += slot == 0 ? '=' : ',';
      line += value_text(item.value(++slot), edit.quantity, units);
    }
  }
  return line;
}

bool edit_sequence_item(tui& ui, const tdisplay_units& units, tmaq machine, tseq_item& item) {
  const tmodifier_form* form = form_of(item.kind());
  if (!form) return true;
  tvalues values;
  for (int slot = 1; slot <= 6; ++slot) values.reals[slot - 1] = item.value(slot);
  // A damaged file may hold anything there.
  if (std::abs(item.value(1)) < 1e6f) values.whole = static_cast<int>(std::lround(item.value(1)));

  tdata_dialog dialog(ui, units, fields_of(*form, values), help_of(*form, machine));
  if (ui.run_dialog(form->dialog, dialog) != button_ok) return false;
  if (form->edits.front().quantity == tquantity::plain) values.reals[0] = static_cast<float>(values.whole);
  if (item.kind() == sq_sblc && values.reals[1] < values.reals[2]) std::swap(values.reals[1], values.reals[2]);
  item = tseq_item(item.kind(), values.reals);
  return true;
}

}  // namespace kv
