#pragma once
// The check boxes and radio buttons by which a machine's program can differ.
#include "platform/dialogs/description.hpp"

#include <vector>

namespace kv {

struct tchoice {
  const tcontrol_description* control = nullptr;
  const tdialog_item* group = nullptr;  // in which it stands, for a radio button
};

inline void list_choices(const tdialog_item& group, std::vector<tchoice>& choices) {
  constexpr int first_axis_set = 112;
  for (const tdialog_item& item : group.items) {
    const tcontrol_description& control = item.control;
    const bool radio = control.kind == tcontrol::radio;
    if (item.kind != tdialog_item::tkind::control) list_choices(item, choices);
    else if (control.id >= first_axis_set && (radio || control.kind == tcontrol::check))
      choices.push_back({&control, radio ? &group : nullptr});
  }
}

// They point into the description.
inline std::vector<tchoice> choices_of(const tdialog_description& dialog) {
  std::vector<tchoice> choices;
  list_choices(dialog.content, choices);
  return choices;
}

}  // namespace kv
