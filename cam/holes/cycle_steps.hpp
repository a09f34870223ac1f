#pragma once
// The steps of a fixed cycle: drills, boring bars and taps in their order, each used on the holes that it fits. The
// holes are the circles of the machining; the steps stand in "Dados", the third object of its chain.
#include "common/records/milling.hpp"
#include "common/translations/ui_texts.hpp"
#include "drawing/document/document.hpp"

#include <span>
#include <string>
#include <vector>

namespace kv {

inline constexpr int most_cycle_steps = 64;

// Both answer 0, or 8 for more than 64 steps or when the memory does not suffice.
int store_cycle_steps(tdocument& drawing, tdrawing_object& machining, std::span<const tcycle_step> steps);
int load_cycle_steps(const tdrawing_object& machining, std::vector<tcycle_step>& steps);

// The steps that leave a hole out, from 1 to 64; other numbers change nothing.
using tstep_set = std::uint64_t;
void step_set_include(tstep_set& set, int step);  // makes it a member: the step leaves the hole out
void step_set_exclude(tstep_set& set, int step);
bool step_excluded(tstep_set set, int step);  // whether it is a member
// When a step is inserted or deleted, those behind it get other numbers.
void step_set_insert(tstep_set& set, int step);
void step_set_delete(tstep_set& set, int step);

// A line for every tool number or register used twice, step without a hole, and hole that stays unfinished, which is
// marked in the drawing. Empty when all is well.
std::string check_cycle_steps(tdocument& drawing, const tui_texts& texts, std::span<const tcycle_step> steps,
                              const tdrawing_object& holes);

// The holes that a step machines, with the heights between which its tool goes; `records` are their circles.
struct tstep_holes {
  tcycle_step step;
  std::vector<telement> records;
};
// Of the steps that have any. 0, or 256 for a drill whose point angle is needed and is none.
int holes_by_step(std::span<const tcycle_step> steps, const tdrawing_object& holes, std::vector<tstep_holes>& work);
// Of holes that follow each other at one place a step looks only at the first that is still open. For each hole, the
// steps that fit it and so don't reach its bottom.
std::vector<tstep_set> steps_passing_over(std::span<const tcycle_step> steps, const tdrawing_object& holes);

}  // namespace kv
