#pragma once
// What a control makes of a program of ISO words, so that tests judge the way of the tool and not the text that a
// post-processor has written. A control of a kind of machine derives from tcnc_control and adds what only it knows:
// tools, registers, cycles, a diameter as X. What a real control refuses is a tcontrol_fault.
#include "common/records/plane_figures.hpp"

#include <array>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

struct tcontrol_fault : std::runtime_error {
  using std::runtime_error::runtime_error;
};

struct tcontrol_word {
  char letter = 0;
  std::string digits;  // as they stand, "05.1" or "-2."
  double value = 0;
};

struct tcontrol_block {
  std::string text;                  // without its number
  std::optional<int> number;         // behind N
  std::vector<tcontrol_word> words;  // none where the text holds anything else

  const tcontrol_word* find(char letter) const;  // the first one
  bool has(char letter, double value) const;     // has('G', 28)
};

tcontrol_block read_block(std::string_view line);
// The lines without comments. A comment that begins with "(" ends with ")", any other at the end of its line.
std::vector<tcontrol_block> read_blocks(std::string_view program, std::string_view comment = "(");

// An arc from one point to another: its centre, and how far it turns, counter-clockwise above 0.
struct tturn {
  tpoint centre;
  double sweep = 0;
};
// An arc that ends where it begins is a whole circle. An end that is as far from the centre as the start isn't gives
// this fault, which also tells that I and J have been read in the wrong way.
inline constexpr std::string_view off_its_circle = "an arc ends off its circle";
tturn turn_about(const tpoint& start, const tpoint& end, const tpoint& centre, bool clockwise);
// A negative radius turns by more than half a circle.
tturn turn_of_radius(const tpoint& start, const tpoint& end, double radius, bool clockwise);

using taxes = std::array<double, 3>;  // X, Y and Z

struct tcontrol_move {
  taxes start{}, end{};
  int motion = 0;    // of G0 to G3
  int side = 40;     // of G40 to G42
  int plane = 17;    // of G17 to G19
  double feed = 0;   // of a cut
  tturn turn;        // of an arc, in its plane
  std::string text;  // of the block

  bool is_arc() const { return motion >= 2; }
  // As the plane shows them: X and Y in G17, Z and X in G18, Y and Z in G19.
  tpoint in_plane(const taxes& place) const;
  double depth(const taxes& place) const;  // along the third axis
};

class tcnc_control {
 public:
  virtual ~tcnc_control() = default;
  void run(const tcontrol_block& block);

  std::vector<tcontrol_move> moves;  // those that go anywhere

 protected:
  // A machine's own words, before the others of the block. True when the block is done with.
  virtual bool take_block(const tcontrol_block& /*block*/) { return false; }
  // What a word of X, Y, Z, I, J, K or R means in millimetres.
  virtual double length_of(const tcontrol_word& word) const { return word.value; }
  // What a move is refused for: a cut without feed, and compensation that begins or ends on an arc.
  virtual void check_move(const tcontrol_move& move) const;
  virtual void add_move(const tcontrol_move& move) { moves.push_back(move); }
  taxes target(const tcontrol_block& block) const;  // of its X, Y and Z
  void take_code(double code);                      // behind G
  void make(tcontrol_move move);                    // checks it, and the tool stands at its end
  tcontrol_move move_to(const taxes& end) const;    // under the codes that hold
  [[noreturn]] void refuse(const std::string& why) const { throw tcontrol_fault(why + ": " + text_); }

  // What holds until another code comes.
  int motion = 0, side = 40, plane = 17;
  bool incremental = false, absolute_centres = false;
  double feed = 0;
  taxes place{};              // where the tool stands
  std::optional<taxes> pole;  // the centre of arcs that tell neither centre nor radius

 private:
  tturn turn_of(const tcontrol_block& block, const tcontrol_move& move) const;

  std::string text_;  // of the block that is run
  int last_side_ = 40;
};

}  // namespace kv
