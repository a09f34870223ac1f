#include "post/mill/tests/control/mill_control.hpp"

#include "devtools/jobs/loop_interpreter.hpp"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <sstream>
#include <utility>

namespace kv {
namespace {

constexpr double machine_zero = 1000, shortest_cut = 0.002, pi = std::numbers::pi;

tcontrol_block as_block(const trun_block& run) {
  tcontrol_block block{.text = std::string(run.text)};
  for (auto [letter, value] : run.words) block.words.push_back({letter, {}, static_cast<double>(value) / 10000});
  if (run.fault.empty()) return block;
  // A cycle has words of its own, and some that others have, too.
  std::istringstream words(block.text);
  for (std::string word; words >> word;)
    if (const tcontrol_block one = read_block(word); one.words.size() == 1 && !block.find(one.words[0].letter))
      block.words.push_back(one.words[0]);
  return block;
}

constexpr char beside = 'b';  // a word for how far the tool stands beside a cylinder's middle

// Makes the wrapped axis straight again.
class tcylinder {
 public:
  explicit tcylinder(const tmill_setting& setting) : wrapping_(setting.wrapping) {
    if (!wrapping_) return;
    const taxes along = setting.axes.to_machine({wrapping_->axis == 0 ? 1.0 : 0, wrapping_->axis == 1 ? 1.0 : 0, 0});
    const std::size_t axis = along[0] != 0 ? 0 : along[1] != 0 ? 1 : 2;
    letter_ = static_cast<char>('X' + axis);
    sign_ = along[axis];
  }

  tcontrol_block straight(tcontrol_block block) {
    // Beside a word V, A is a value of a cycle.
    if (!wrapping_ || block.find('V')) return block;
    for (tcontrol_word& word : block.words) {
      if (word.letter == 'G') take_code(word.value);
      if (word.letter >= 'X' && word.letter <= 'Z') word.value = move_to(word.letter, word.value);
      if (word.letter == 'A') word = {letter_, {}, sign_ * turn_to(word.value)};
      else if (word.letter == letter_) word = {beside, {}, sign_ * word.value};
    }
    std::erase_if(block.words,
                  [](const tcontrol_word& w) { return w.letter == 'G' && (w.value == 90 || w.value == 91); });
    return block;
  }

 private:
  void take_code(double code) {
    if (code <= 3) rapid_ = code == 0;
    if (code == 90 || code == 91) increments_ = code == 91;
  }
  double turn_to(double angle) {
    angle_ = increments_ || wrapping_->only_increments ? angle_ + angle : angle;
    if (rapid_ && wrapping_->forwards) angle_ = std::remainder(angle_, 360);
    return angle_ / 180 * pi * wrapping_->radius;
  }
  double move_to(char letter, double value) {
    double& place = places_[static_cast<std::size_t>(letter - 'X')];
    return place = increments_ ? place + value : value;
  }

  const std::optional<twrapping>& wrapping_;
  char letter_ = 0;
  double sign_ = 1, angle_ = 0;
  taxes places_{};
  bool increments_ = false, rapid_ = false;
};

class tmill_control : public tcnc_control {
 public:
  explicit tmill_control(const tmill_setting& setting) : setting_(setting) {
    absolute_centres = setting.absolute_centres;
    plane = setting.axes.plane();
    place = setting.axes.to_machine({0, 0, machine_zero});
  }
  tmilled milled;

 private:
  static bool is_cycle(const tcontrol_word& word) {
    const double code = word.value;
    return word.letter == 'G' && (code == 69 || (code > 72 && code < 90 && code != 80) || code > 180);
  }

  bool take_block(const tcontrol_block& block) override {
    // It may use any letter.
    if (std::ranges::any_of(block.words, is_cycle)) {
      go_to_hole(block);
      return cycle_ = true;
    }
    bool returns = false;
    last_beside_ = beside_;
    for (const tcontrol_word& word : block.words) {
      const double value = word.value;
      if (word.letter == 'M') take_function(value);
      if (word.letter == 'T') take_tool(value);
      if (word.letter == 'A') turn_table(value);
      if (word.letter == beside) beside_ = value;
      if (word.letter == 'U') size_ = value / 2;
      if (word.letter == 'W' && block.words.size() == 1) size_ = value;
      if (word.letter == 'D' || word.letter == 'V') take_register(static_cast<int>(value > 20 ? value - 20 : value));
      if (word.letter == 'H' || word.letter == 'V') take_length(value);
      if (word.letter == 'H' && setting_.radius_in_h) take_register(static_cast<int>(value));
      if (word.letter == 'G' && value == 9) motion = std::min(motion, 1);
      if (word.letter == 'G' && value == 49) has_length_ = false;
      if (word.letter == 'G' && (value == 28 || value == 30 || value == 53)) returns = true;
      if (word.letter == 'G' && value <= 3) cycle_ = false;
      if (word.letter == 'G' && value == 80) cycle_ = false;
    }
    if (defines_tool(block) || block.has('G', 4) || sets_pole(block)) return true;
    if (block.has('G', 12) || block.has('G', 13)) return turn_about_pole(block), true;
    if (block.has('G', 22) || block.has('G', 23)) return turn_with_pitch(block), true;
    if (returns || !has_length_) stand_at(machine_zero);
    if (returns) {
      for (const tcontrol_word& word : block.words)
        if (word.letter == 'G') take_code(word.value);
      return true;
    }
    if (!cycle_) return false;
    go_to_hole(block);
    return true;
  }
  void go_to_hole(const tcontrol_block& block) {
    if (const tcontrol_word* speed = block.find('F')) feed = speed->value;
    const double height = setting_.axes.to_drawing(place)[2];
    place = target(block);
    stand_at(height);
    const taxes hole = setting_.axes.to_drawing(place);
    milled.stops.push_back({hole[0], hole[1]});
  }

  void turn_table(double angle) {
    if (std::exchange(table_, angle) != angle) take_way(setting_.axes.to_drawing(place)[2]);
  }
  // Just above the part it belongs to an operation.
  void take_way(double height) {
    if (height > setting_.lowest_way + 1) lowest_way_ = std::min(lowest_way_, height);
  }
  void take_function(double code) {
    if (code == 5) turns_ = false;
    if (code == 3 || code == 4 || code == 13 || code == 14) turns_ = true;
    if (code != 30 && code != 2) return;
    // The program begins anew behind it.
    turns_ = false, has_length_ = !uses_length_;
    side = 40, feed = 0, register_ = 0;
  }
  void take_tool(double word) {
    tool_ = static_cast<int>(word + 1e-9);
    const long hundredths = std::lround((word - tool_) * 100);
    if (hundredths > 0) take_register(static_cast<int>(hundredths % 10 == 0 ? hundredths / 10 : hundredths));
  }
  void take_register(int number) {
    register_ = number;
    names_registers_ = true;
  }
  void take_length(double number) {
    has_length_ = number != 0;
    uses_length_ = true;
  }
  bool defines_tool(const tcontrol_block& block) {
    const tcontrol_word* number = block.has('G', 10) ? block.find('P') : block.has('G', 99) ? block.find('T') : nullptr;
    const tcontrol_word* radius = block.find('R');
    if (!number || !radius) return false;
    defined_[static_cast<int>(number->value)] = radius->value;
    return true;
  }
  bool sets_pole(const tcontrol_block& block) {
    if (block.words.empty() ||
        !std::ranges::all_of(block.words, [](const tcontrol_word& w) { return w.letter >= 'I' && w.letter <= 'K'; }))
      return false;
    pole.emplace();
    for (const tcontrol_word& word : block.words) (*pole)[static_cast<std::size_t>(word.letter - 'I')] = word.value;
    return true;
  }
  void turn_about_pole(const tcontrol_block& block) {
    const tcontrol_word* angle = block.find('H');
    if (!pole || !angle) refuse("no pole or no angle");
    if (const tcontrol_word* speed = block.find('F')) feed = speed->value;
    for (const tcontrol_word& word : block.words)
      if (word.letter == 'G' && word.value >= 40) take_code(word.value);
    motion = block.has('G', 13) ? 3 : 2;
    tcontrol_move move = move_to(target(block));
    const tpoint centre = move.in_plane(*pole), from = move.in_plane(move.start) - centre;
    const double sweep = (motion == 3 ? 1 : -1) * std::fabs(angle->value) / 180 * pi;
    const tpoint to = centre + tpoint{from.x * std::cos(sweep) - from.y * std::sin(sweep),
                                      from.x * std::sin(sweep) + from.y * std::cos(sweep)};
    const std::size_t across = plane == 17 ? 0 : plane == 18 ? 2 : 1, up = (across + 1) % 3;
    move.end[across] = to.x, move.end[up] = to.y;
    move.turn = {centre, sweep};
    make(move);
  }
  // I and J are the centre, and K is the pitch, a little too large.
  void turn_with_pitch(tcontrol_block block) {
    pole = place;
    double pitch = 0, way = 0;
    for (tcontrol_word& word : block.words) {
      if (word.letter == 'I' || word.letter == 'J') (*pole)[static_cast<std::size_t>(word.letter - 'I')] = word.value;
      if (word.letter == 'K') pitch = word.value;
      if (word.letter == 'Z') way = std::fabs(word.value - place[2]);
      if (word.letter == 'G' && word.value > 20) word.value -= 10;
    }
    block.words.push_back({'H', {}, std::round(360 * way / pitch)});
    turn_about_pole(block);
  }
  void stand_at(double height) {
    taxes drawn = setting_.axes.to_drawing(place);
    drawn[2] = height;
    place = setting_.axes.to_machine(drawn);
  }

  void check_move(const tcontrol_move& move) const override {
    if (move.motion == 0) return;
    tcnc_control::check_move(move);
    if (!turns_ && setting_.starts_spindle) refuse("a cut while the spindle stands");
    if (!has_length_) refuse("a cut without the tool's length");
    if (move.plane != setting_.axes.plane()) refuse("a cut in another plane");
  }

  double radius() const {
    if (register_ == 0 && names_registers_) return 0;
    if (!setting_.tells_radius) return tcut::unknown;
    if (size_) return *size_;
    if (auto found = defined_.find(tool_); found != defined_.end()) return found->second;
    auto value = setting_.registers.find(register_);
    return value != setting_.registers.end() ? value->second : tcut::unknown;
  }

  void add_move(const tcontrol_move& move) override {
    taxes start = setting_.axes.to_drawing(move.start), end = setting_.axes.to_drawing(move.end);
    if (setting_.wrapping) {
      const auto wrapped = static_cast<std::size_t>(setting_.wrapping->axis);
      start[wrapped] += last_beside_, end[wrapped] += beside_;
    }
    if (end[2] >= setting_.lowest_way) milled.stops.push_back({end[0], end[1]});
    const bool across = std::hypot(end[0] - start[0], end[1] - start[1]) > shortest_cut || move.is_arc();
    if (!across) return;
    const bool above = !setting_.enters_in_rapid && std::min(start[2], end[2]) >= setting_.lowest_way;
    if (move.motion != 0 && above) return;  // it cuts air
    if (move.motion == 0) {
      if (!above && !setting_.enters_in_rapid) refuse("a rapid move through the part");
      take_way(std::min(start[2], end[2]));
      return;
    }
    tcut cut{.start = start,
             .end = end,
             .beside = beside_,
             .table = table_,
             .way = std::exchange(lowest_way_, machine_zero),
             .text = move.text};
    // Whether the drawing's plane is seen from the same side.
    const tpoint x = move.in_plane(setting_.axes.to_machine({1, 0, 0})),
                 y = move.in_plane(setting_.axes.to_machine({0, 1, 0}));
    const double view = cross(x, y);
    if (move.is_arc()) {
      cut.centre = {dot(move.turn.centre, x), dot(move.turn.centre, y)};
      cut.sweep = view * move.turn.sweep;
    }
    cut.side = move.side == 40 ? 0 : static_cast<int>(move.side == 41 ? view : -view);
    if (cut.side != 0) cut.radius = radius();
    cut.feed = setting_.feed_unit * move.feed * (setting_.wrapping ? surface_way(cut) : 1);
    milled.cuts.push_back(cut);
  }

  // Round a cylinder, for each millimetre or degree of the axes together. Nobody reckons with the depth, nor with the
  // axis beside the middle.
  double surface_way(const tcut& cut) const {
    const double x = cut.end[0] - cut.start[0], y = cut.end[1] - cut.start[1];
    const auto [wrapped, along] = setting_.wrapping->axis == 0 ? std::pair(x, y) : std::pair(y, x);
    if (beside_ != last_beside_ || !setting_.turns_feeds) return 0;
    return std::hypot(x, y) / std::hypot(wrapped / setting_.wrapping->radius * 180 / pi, along);
  }

  const tmill_setting& setting_;
  bool cycle_ = false, turns_ = true;
  bool uses_length_ = false, has_length_ = true, names_registers_ = false;
  int tool_ = 0, register_ = 0;
  double beside_ = 0, last_beside_ = 0, table_ = 0, lowest_way_ = machine_zero;
  std::optional<double> size_;
  std::map<int, double> defined_;
};

}  // namespace

taxis_names::taxis_names(std::string_view names) {
  for (std::size_t i = 0; i < 3; ++i) {
    const bool negated = names.starts_with('-');
    if (negated) names.remove_prefix(1);
    axes_[i] = static_cast<std::size_t>(names.at(0) - 'X');
    signs_[i] = negated ? -1 : 1;
    names.remove_prefix(std::min<std::size_t>(2, names.size()));
  }
}

taxes taxis_names::to_drawing(const taxes& machine) const {
  return {signs_[0] * machine[axes_[0]], signs_[1] * machine[axes_[1]], signs_[2] * machine[axes_[2]]};
}

taxes taxis_names::to_machine(const taxes& drawn) const {
  taxes machine{};
  for (std::size_t i = 0; i < 3; ++i) machine[axes_[i]] = signs_[i] * drawn[i];
  return machine;
}

tmilled run_on_mill(std::string_view program, const tmill_setting& setting) {
  tmill_control control(setting);
  tcylinder cylinder(setting);
  run_program(program, [&](const trun_block& block) { control.run(cylinder.straight(as_block(block))); });
  if (setting.wrapping) {
    control.milled.rounding = 0.0015 * std::fabs(setting.wrapping->radius);
    control.milled.may_be_slow = true;
  }
  return std::move(control.milled);
}

}  // namespace kv
