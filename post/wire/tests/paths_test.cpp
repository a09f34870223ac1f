// Follows the moves of every wire-EDM program as a control would, and finds the path of the sequence in them.
#include "common/geometry/elements.hpp"
#include "common/geometry/intersections.hpp"
#include "common/text/format.hpp"
#include "common/text/numbers.hpp"
#include "post/tests/support/post_program.hpp"
#include "post/wire/wire_moves.hpp"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <sstream>
#include <utility>

namespace kv {
namespace {

enum class tguide { lower, upper };

bool is_among(int number, std::initializer_list<int> numbers) { return std::ranges::count(numbers, number) > 0; }

class tprogram_reader {
 public:
  tprogram_reader(int machine, tguide guide)
      : guide_(guide),
        centres_are_places_(is_among(machine, {9, 22, 27, 31})),
        uv_are_ways_(is_among(machine, {10, 15, 18})) {}

  // The cutting moves of the guide.
  std::vector<telement> read(const std::string& program) {
    std::istringstream lines(program);
    for (std::string line; std::getline(lines, line);) {
      std::string block = remove_blanks(line.substr(0, line.find_first_of("(;\r")));
      std::size_t colon = block.find(':');  // between the words of both guides
      read_block(guide_ == tguide::upper && colon != std::string::npos ? block.substr(colon + 1)
                                                                       : block.substr(0, colon));
    }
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
    if (other_code == 4 || block.find_first_of("XYUV") == std::string::npos) return;
    const tpoint from = at_, xy_from = xy_;
    auto modal = [&](char letter, double last) { return words.try_emplace(letter, last).first->second; };
    xy_ = {modal('X', xy_.x), modal('Y', xy_.y)};
    uv_ = uv_are_ways_ ? uv_ + tpoint{words['U'], words['V']} : tpoint{modal('U', uv_.x), modal('V', uv_.y)};
    at_ = guide_ == tguide::upper ? xy_ + uv_ : xy_;
    if (other_code == 92 || motion_ == 0) return;
    telement& move = moves_.emplace_back(line_like({}, from, at_));
    if (motion_ == 1) return;
    tpoint centre = tpoint{words['I'], words['J']} + (centres_are_places_ ? tpoint{} : xy_from);
    if (guide_ == tguide::upper) centre = centre + tpoint{words['K'], words['L']};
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

  const tguide guide_;
  const bool centres_are_places_, uv_are_ways_;
  std::vector<telement> moves_;
  tpoint xy_, uv_, at_;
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

void expect_path(int machine, const std::vector<telement>& records, tguide guide, const std::vector<telement>& path,
                 double tolerance) {
  std::string name = (machine < 10 ? "post_wedm_0" : "post_wedm_") + std::to_string(machine);
  SCOPED_TRACE(name);
  tpost_result result = tpost_test{.machine = name}.run(records);
  ASSERT_EQ(result.error, 0);
  std::vector<telement> moves = tprogram_reader(machine, guide).read(result.program);
  double offset = machine >= 30 ? 0.11 : 0;
  for (const telement& move : moves)
    for (double part : {0.0, 0.3, 0.7, 1.0})
      EXPECT_NEAR(distance_to(path, element_point_at(move, part)), offset, tolerance);
  for (const telement& move : path) EXPECT_NEAR(distance_to(moves, element_midpoint(move)), offset, tolerance);
}

TEST(wire_programs, follow_the_path_of_the_sequence) {
  const std::vector<telement> records = two_contours();
  std::vector<telement> path;
  std::ranges::copy_if(records, std::back_inserter(path), is_wire_move);
  for (int machine : {3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 20, 21, 22, 25, 26, 27, 28, 30, 31})
    expect_path(machine, records, tguide::lower, path, 0.002);
}

TEST(wire_programs, keep_each_guide_on_its_own_profile) {
  // Lines that twist, and arcs of both directions round different centres. The way out is upright.
  const std::string cut = " side=left register=1 offset=0.11 feed=4 technology=2\n",
                    lead = " feed=4 technology=2 lead=yes\n";
  const std::pair<std::string, std::string> pairs[] = {
      {"line from=0,0 to=10,0" + lead, "line from=0,0 to=11,0" + lead},
      {"line from=10,0 to=10,6" + cut, "line from=11,0 to=11,5" + cut},
      {"arc centre=6,6 start=0 end=90 radius=4" + cut, "arc centre=5,5 start=0 end=90 radius=6" + cut},
      {"arc centre=6,13 start=-90 end=180 radius=-3" + cut, "arc centre=5,12.5 start=-90 end=180 radius=-1.5" + cut},
      {"line from=3,13 to=3,20" + cut, "line from=3.5,12.5 to=3,20" + cut},
      {"line from=3,20 to=-5,20" + lead, "line from=3,20 to=-5,20" + lead}};
  std::string text =
      "sequence text=Matriz machine=wire\nreference at=0,0\noperation text=A\nheights height=0 second=30\n"
      "pass operation=two_profiles" +
      cut;
  for (const auto& [lower, upper] : pairs) text += lower + upper;
  const std::vector<telement> records = read_job(text + "end");
  std::vector<telement> paths[2];
  for (int count = 0; const telement& record : records)
    if (is_wire_move(record)) paths[count++ % 2].push_back(record);
  constexpr double chords = 0.008;
  for (int machine : {3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 15, 16, 17, 18, 20, 21, 22, 25, 26, 28}) {
    expect_path(machine, records, tguide::lower, paths[0], chords);
    expect_path(machine, records, tguide::upper, paths[1], chords);
  }
}

}  // namespace
}  // namespace kv
