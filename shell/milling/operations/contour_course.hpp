#pragma once
// The course of facing, slot, profile and pocket: from the selected contours, or the selected machining, through the
// dialog and its picks to the tool paths.
#include "shell/milling/operations/operation.hpp"

#include <functional>
#include <span>

namespace kv {

using tcontours = std::span<tdrawing_object* const>;

struct tcontour_plan {
  toperation_values values;
  bool edited = false;
  bool all_at_once = false;  // one machining for all contours
};

struct tcontour_operation {
  toperation operation;
  int name_index = 0;  // of its default names
  // Looks at the contours before the dialog. False ends the command; the operator has been told why, or has said so.
  bool (*examine)(tmain_window&, tcontours, tcontour_plan&) = nullptr;
};

std::function<void(tmain_window&, const tcommand_call&)> contour_command(const tcontour_operation&);

// For `examine`: these show their error.
bool are_closed(tmain_window&, tcontours);
bool are_upright(tmain_window&, tcontours);

bool is_sloped(tmain_window&, const tdrawing_object& contour);
// Whether a profile or pocket was made along section profiles.
bool follows_sections(const tmilling_parameters&);

}  // namespace kv
