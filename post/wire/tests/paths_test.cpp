// Follows the moves of every wire-EDM program as a control would, and finds the path of the sequence in them.
#include "common/geometry/elements.hpp"
#include "common/geometry/intersections.hpp"
#include "common/text/format.hpp"
#include "common/text/numbers.hpp"
#include "post/tests/support/post_program.hpp"
#include "post/wire/wire_moves.hpp"

#include <algorithm>
#include <cmath>
#include <sstream>

namespace kv {
namespace {

class tprogram_reader {
 public:
  explicit tprogram_reader(bool centres_are_places) : centres_are_places_(centres_are_places) {}

  // The cutting moves.
  std::vector<telement> read(const std::string& program) {
    std::istringstream lines(program);
    for (std::string line; std::getline(lines, line);)
      read_block(remove_blanks(line.substr(0, line.find_first_of("(;\r"))));
    return moves_;
  }

 private:
  void read_block(const std::string& block) {
    std::map<char, double> words;
    int other_code = 0;
    for (std::size_t at = 0, end = 0; at < block.size(); at = end) {
      end = std::min(block.find_first_not_of("-.0123456789", at + 1), block.size());
      double value = read_real(block.substr(at + 1, end - at - 1)).value_or(0);
      if (block[at] != 'G') words[upper_str(block.substr(at, 1))[0]] = value;
      else if (value <= 3) motion_ = static_cast<int>(value);
      else other_code = static_cast<int>(value);
    }
    if (other_code == 4 || (!words.contains('X') && !words.contains('Y'))) return;
    tpoint from = at_;
    at_ = {words.try_emplace('X', at_.x).first->second, words.try_emplace('Y', at_.y).first->second};
    if (other_code == 92 || motion_ == 0) return;
    telement& move = moves_.emplace_back(line_like({}, from, at_));
    if (motion_ == 1) return;
    tpoint centre = centres_are_places_ ? tpoint{words['I'], words['J']} : from + tpoint{words['I'], words['J']};
    if (words.contains('R')) centre = centre_of(from, words['R']);
    EXPECT_NEAR(point_distance(centre, from), point_distance(centre, at_), 0.002) << block;
    move.set_kind(accir);
    move.set_arc({centre, direction_from(centre, from), direction_from(centre, at_),
                  point_distance(centre, from) * (motion_ == 3 ? 1 : -1)});
  }
  tpoint centre_of(const tpoint& from, double radius) const {
    double half = point_distance(from, at_) / 2, side = (motion_ == 3) == (radius > 0) ? 1 : -1;
    return point_at(middle_of(from, at_), side * std::sqrt(radius * radius - half * half),
                    direction_from(from, at_) + pi / 2);
  }

  const bool centres_are_places_;
  std::vector<telement> moves_;
  tpoint at_;
  int motion_ = 0;
};

// Inner and outer corners, arcs of both directions, one of more than half a circle, a stop in a corner, and a second
// contour elsewhere.
std::vector<telement> two_contours() {
  std::string text = "sequence text=Matriz machine=wire\nreference at=-20,0\n";
  for (std::string_view record :
       {"operation text=A", "pass", "line from=0,0 to=10,0 dwell=1", "line from=10,0 to=10,6", "stop at=10,6",
        "line from=10,6 to=16,6", "arc centre=16,10 start=-90 end=180 radius=4", "line from=12,10 to=4,10",
        "arc centre=4,13 start=-90 end=180 radius=-3", "line from=1,13 to=-6,15", "end", "operation text=B", "pass",
        "arc centre=40,0 start=180 end=90 radius=-5", "line from=40,5 to=50,-2.5", "end"}) {
    bool cuts = record.starts_with("pass") || record.starts_with("line") || record.starts_with("arc");
    text.append(record).append(cuts ? " side=left register=1 offset=0.11 feed=4 technology=2\n" : "\n");
  }
  return read_job(text);
}

double distance_to(const std::vector<telement>& path, const tpoint& point) {
  double least = 1e9;
  for (const telement& move : path)
    least = std::min(
        least, (move.kind() == accir ? nearest_on_arc(point, move.arc()) : nearest_on_segment(point, move.segment()))
                   .distance);
  return least;
}

TEST(wire_programs, follow_the_path_of_the_sequence) {
  const std::vector<telement> records = two_contours();
  std::vector<telement> path;
  std::ranges::copy_if(records, std::back_inserter(path), is_wire_move);
  for (int number : {3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 20, 21, 22, 25, 26, 27, 28, 30, 31}) {
    std::string name = (number < 10 ? "post_wedm_0" : "post_wedm_") + std::to_string(number);
    SCOPED_TRACE(name);
    tpost_result result = tpost_test{.machine = name}.run(records);
    ASSERT_EQ(result.error, 0);
    std::vector<telement> moves =
        tprogram_reader(number == 9 || number == 22 || number == 27 || number == 31).read(result.program);
    double offset = number >= 30 ? 0.11 : 0;
    for (const telement& move : moves)
      for (double part : {0.0, 0.3, 0.7, 1.0})
        EXPECT_NEAR(distance_to(path, element_point_at(move, part)), offset, 0.002);
    for (const telement& move : path) EXPECT_NEAR(distance_to(moves, element_midpoint(move)), offset, 0.002);
  }
}

}  // namespace
}  // namespace kv
