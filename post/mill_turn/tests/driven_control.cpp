#include "post/mill_turn/tests/driven_control.hpp"

#include "common/geometry/foundations.hpp"

#include <algorithm>
#include <cmath>
#include <limits>
#include <string>
#include <utility>

namespace kv {
namespace {

constexpr double unknown = std::numeric_limits<double>::quiet_NaN();

}  // namespace

bool stays(const tdriven_step& step) {
  constexpr double same_place = 0.02;
  return std::hypot(step.end.x - step.start.x, step.end.y - step.start.y) < same_place;
}

double lowest_way(const std::vector<tdriven_step>& steps, int operation) {
  double lowest = std::numeric_limits<double>::infinity();
  for (const tdriven_step& step : steps) {
    if (step.operation != operation) continue;
    lowest = std::min(lowest, step.turned_at);
    if (!step.rapid) break;
    if (!stays(step)) lowest = std::min<double>({lowest, step.start.z, step.end.z});
  }
  return lowest;
}

tdriven_control::tdriven_control(std::string_view program, const tdriven_setting& setting)
    : setting_(setting), surface_(setting.surface) {
  place = {unknown, unknown, unknown};
  while (!program.empty()) {
    std::string line(program.substr(0, program.find('\r')));
    program.remove_prefix(std::min(line.size() + 2, program.size()));
    if (std::size_t title = line.find("( OP"); title != std::string::npos) state_.operation = line[title + 4] - '0';
    if (line.ends_with("TRANSMIT") || line.ends_with("TRAFOOF")) set_polar(line.ends_with("TRANSMIT"), 1);
    if (line.find("SPOS[1]=0") != std::string::npos) turn_work(0);
    for (auto [own, usual] : {std::pair{"S2=", "S"}, {"M2=", "M"}, {"CR=", "R"}})
      if (std::size_t at = line.find(own); at != std::string::npos) line.replace(at, 3, usual);
    for (const tcontrol_block& block : read_blocks(line))
      if (!block.has('G', 4)) run(as_drawn(block));
  }
}

void tdriven_control::set_polar(bool on, double x_factor) {
  polar_ = on;
  x_factor_ = on ? x_factor : 0.5;
  if (on) place[0] = place[1] = unknown;
  else radius_ = angle_ = unknown;  // the path has turned the work
}

void tdriven_control::turn_work(double angle) {
  if (std::exchange(angle_, angle) != angle) state_.turned_at = std::min(state_.turned_at, place[depth_axis()]);
}

// X becomes a radius or a height, and the C axis the drawing's Y.
tcontrol_block tdriven_control::as_drawn(tcontrol_block block) {
  const bool on_face = surface_ == tsurface::face, is_round = surface_ == tsurface::round;
  if (block.has('G', 12.1) || block.has('G', 13.1)) set_polar(block.has('G', 12.1), 0.5);
  if (block.has('G', 28) && block.has('C', 0)) turn_work(0);
  // Where the work turns, its own Y axis stays in the middle.
  if (setting_.base_radius > 0)
    std::erase_if(block.words, [](const auto& word) { return word.letter == 'Y' && word.value == 0; });
  for (tcontrol_word& word : block.words) {
    if (word.letter == 'X') word.value = word.value * x_factor_ - (is_round ? setting_.base_radius : 0);
    if (on_face && word.letter == 'C') word.letter = 'Y';
    if (on_face || word.letter != 'A') continue;
    turn_work((setting_.by_increments ? angle_ : 0) + (setting_.inverse ? -word.value : word.value));
    const double round_the_work = angle_ * pi / 180 * setting_.base_radius;
    word = {'Y', {}, is_round ? round_the_work : -round_the_work};
  }
  if (!on_face) return block;
  // Arcs turn in the plane of X and C.
  std::erase_if(block.words, [](const tcontrol_word& word) { return word.letter == 'G' && word.value == 18; });
  if (!polar_ && !block.has('G', 53) && !block.has('G', 28)) turn_to_point(block);
  return block;
}

// Outside of polar mode the words are a radius and an angle.
void tdriven_control::turn_to_point(tcontrol_block& block) {
  auto is_place = [](const tcontrol_word& word) { return word.letter == 'X' || word.letter == 'Y'; };
  if (std::ranges::none_of(block.words, is_place)) return;
  for (const tcontrol_word& word : block.words)
    if (is_place(word)) (word.letter == 'X' ? radius_ : angle_) = word.value;
  std::erase_if(block.words, is_place);
  block.words.push_back({'X', {}, radius_ * std::cos(angle_ * pi / 180)});
  block.words.push_back({'Y', {}, radius_ * std::sin(angle_ * pi / 180)});
}

bool tdriven_control::take_block(const tcontrol_block& block) {
  for (const tcontrol_word& word : block.words) take_word(word);
  const bool begins_cycle = std::ranges::any_of(block.words, [](const tcontrol_word& word) {
    return word.letter == 'G' && word.value >= 73 && word.value < 90 && word.value != 80;
  });
  if (begins_cycle) cycle_ = block;
  if (block.has('G', 80)) cycle_.reset();
  if (cycle_) drill(block);
  if (begins_cycle || cycle_) return true;
  const bool leaves = block.find('Z') || block.find('X') || block.find('U') || block.find('W');
  const bool from_zero = block.has('G', 28) || (leaves && (block.has('G', 53) || block.has('G', 54)));
  if (!from_zero) return false;
  if (leaves) place = {unknown, unknown, unknown};
  motion = 0;
  return true;
}

// Over the hole, down to the safe height, in with feed and out again. R is a radius where X is a diameter.
void tdriven_control::drill(const tcontrol_block& block) {
  const std::size_t axis = depth_axis();
  const auto value = [&](char letter) { return cycle_->find(letter) ? cycle_->find(letter)->value : 0; };
  const double safe = value('R') - (surface_ == tsurface::round ? setting_.base_radius : 0);
  const taxes bottom = target(*cycle_);
  taxes to = target(block);
  const bool pecks = cycle_->has('G', 73) || cycle_->has('G', 83);
  const double step = pecks && value('Q') > 0 ? value('Q') : safe - bottom[axis];
  auto go = [&](int how, double height) {
    to[axis] = height;
    motion = how;
    if (to != place) make(move_to(to));
  };
  feed = value('F');
  const double initial = place[axis];
  go(0, initial);
  go(0, safe);
  for (double depth = safe - step; depth > bottom[axis]; depth -= step) go(1, depth);
  go(1, bottom[axis]);
  go(0, initial);
}

void tdriven_control::take_word(const tcontrol_word& word) {
  if (word.letter == 'S') state_.speed = static_cast<int>(word.value);
  if (word.letter == 'D') state_.offset = static_cast<int>(word.value);
  if (word.letter == 'T') take_tool(word);
  if (word.letter == 'M') take_function(static_cast<int>(word.value));
}

// T0305 or T3; T00 takes the offset away.
void tdriven_control::take_tool(const tcontrol_word& word) {
  if (word.value == 0) state_.offset = 0;
  else state_.tool = std::stoi(word.digits.substr(0, 2));
  if (word.digits.size() >= 4) state_.offset = std::stoi(word.digits.substr(2, 2));
}

void tdriven_control::take_function(int code) {
  switch (code) {
    case 3:
    case 4:
    case 203:
    case 204:
      state_.spindle = code % 100;
      return;
    case 74:
    case 114:
      state_.spindle = 3;
      return;
    case 0:
    case 5:
    case 75:
    case 205:
      state_.spindle = 0;
      return;
    case 8:
    case 9:
    case 153:
    case 154:
      state_.coolant = code == 8 || code == 153;
      return;
    case 33:
    case 35:
    case 250:
    case 251:
      state_.coupled = code == 33 || code == 251;
      return;
    default:
      return;
  }
}

void tdriven_control::add_move(const tcontrol_move& move) {
  constexpr double rapid_in_polar_mode = 4000, rapid_along_arcs = 9999;
  tdriven_step step = state_;
  step.angle = angle_;
  step.move = move;
  step.start = drawn(move.start), step.end = drawn(move.end);
  step.rapid = move.motion == 0 || move.feed == rapid_along_arcs || (polar_ && move.feed == rapid_in_polar_mode);
  steps.push_back(step);
  state_.turned_at = tdriven_step().turned_at;
}

tposition tdriven_control::drawn(const taxes& at) const {
  auto position = [](double x, double y, double z) {
    return tposition{static_cast<float>(x), static_cast<float>(y), static_cast<float>(z)};
  };
  switch (surface_) {
    case tsurface::face:
      return position(at[0], at[1], at[2]);
    case tsurface::round:
      return position(at[2], setting_.base_radius > 0 ? at[1] : 0, at[0]);
    case tsurface::vertical_tool:
      return position(at[2], -at[1], at[0]);
    case tsurface::axial_tool:
      return position(-at[1], at[0], at[2]);
  }
  return {};
}

}  // namespace kv
