// Random punches and dies, cut as an operator does who types the start hole and a radius and accepts the rest. A part
// that comes loose in the main cut is one from which no way leads to the frame any more.
#include "cam/tests/millings.hpp"
#include "common/records/wire_edm.hpp"
#include "drawing/contours/path_elements.hpp"
#include "drawing/file/drawing_file.hpp"
#include "tests/support/drive.hpp"

#include <map>

namespace kv {
namespace {

constexpr double half_side = 40, stop = 1;

// Its first side lies below, and the start hole beside it.
struct tcut_part {
  tmoves contour;
  bool punch = false, tapered = false;
  double radius = 0;
  int entry = 0;  // tangent, half tangent, U form
  tpoint hole;
};

tcut_part random_part(trandom_contours& random) {
  const double width = random.number(20, 50), height = random.number(15, 40), notch = random.number(0, 6);
  const double fillet = random.chance(0.5) ? random.number(0.5, 3) : 0;
  std::vector<tcorner> corners{{{-width / 2, -height / 2}, fillet}, {{width / 2, -height / 2}, fillet}};
  if (notch > 1) corners.insert(corners.end(), {{{width / 2, 0}}, {{width / 2 - notch, 0}}});
  corners.insert(corners.end(), {{{width / 2 - notch, height / 2}, fillet}, {{-width / 2, height / 2 - notch}}});
  tcut_part part{
      .contour = outline(corners), .punch = random.chance(0.6), .tapered = fillet == 0 && random.chance(0.3)};
  part.radius = std::array{0.0, 0.5, 0.8, 1.0}[static_cast<int>(random.number(0, 4))];
  part.entry = static_cast<int>(random.number(0, 3));
  part.hole = {random.number(-4, 4), -height / 2 + (part.punch ? -5 : 5)};
  return part;
}

// The main cut up to the stop point, or all of it.
std::vector<tpoint> main_cut(const tmoves& records, double& kerf) {
  std::vector<tpoint> places;
  for (const telement& move : records) {
    if (move.kind() == trfio && twire_pass::from(move).number > 1) break;
    if (move.kind() == trfio) kerf = twire_pass::from(move).comp_value;
    if (move.kind() == trpon || move.kind() == trnulo) break;
    if (!is_path_element(move)) continue;
    const double right = to_side(element_compensation(move), element_comp_value(move));
    for (double t = 0, step = 0.04 / std::max(element_length(move), 0.04); t <= 1; t += step) {
      const double along = move.kind() == sgret ? move.segment().angle
                                                : move.arc().start_angle + t * arc_sweep(move.arc()) +
                                                      (move.arc().radius > 0 ? pi / 2 : -pi / 2);
      places.push_back(point_at(element_point_at(move, t), right, along - pi / 2));
    }
  }
  return places;
}

// Whether an entry or exit of the main cut leaves the waste.
bool cuts_part(const tmoves& records, const tcut_part& part) {
  const std::vector<tpiece> pieces = pieces_of(part.contour);
  const auto is_in_part = [&](const tpoint& at) {
    double room = 1e37, turned = 0;
    for (const tpiece& piece : pieces) {
      room = std::min(room, nearest_on_piece(at, piece).distance);
      for (const double t : {0.0, 0.5})
        turned += angle_between(direction_from(at, piece_point_at(piece, t)),
                                direction_from(at, piece_point_at(piece, t + 0.5)));
    }
    return (std::abs(turned) > pi) == part.punch && room > 0.01;
  };
  for (const telement& move : records) {
    if (move.kind() == trfio && twire_pass::from(move).number > 1) return false;
    if (!is_path_element(move) || !test_element_flag(move, flag_joint)) continue;
    for (double t = 0; t <= 1; t += 0.05)
      if (is_in_part(element_point_at(move, t))) return true;
  }
  return false;
}

bool is_loose(const std::vector<tpoint>& cut, double reach) {
  constexpr double cell = 0.05;
  constexpr int side = static_cast<int>(2 * half_side / cell);
  std::vector<char> taken(side * side);
  const int span = static_cast<int>(reach / cell);
  const auto column = [](double x) { return static_cast<int>(std::lround((x + half_side) / cell)); };
  for (const tpoint& at : cut)
    for (int i = -span; i <= span; ++i)
      for (int k = -span; k <= span; ++k)
        if (std::hypot(i, k) * cell <= reach) taken[(column(at.y) + k) * side + column(at.x) + i] = 1;
  std::vector<int> open{column(0) * side + column(0)};
  while (!open.empty()) {
    const int at = open.back();
    open.pop_back();
    if (std::exchange(taken[at], 1)) continue;
    const int x = at % side, y = at / side;
    if (x == 0 || y == 0 || x == side - 1 || y == side - 1) return false;
    open.insert(open.end(), {at - 1, at + 1, at - side, at + side});
  }
  return true;
}

std::string script_for(const tcut_part& part, const std::string& name) {
  const std::string hole = real_to_str(part.hole.x, 3) + "," + real_to_str(part.hole.y, 3),
                    lead = real_to_str(part.radius, 1);
  const std::string path = part.tapered ? "4008;answer FIOINCLIN 107=Cut 100=" + hole + " 104=" + lead + " 109=1 "
                                        : "4001;answer FIO2D 107=Cut 100=" + hole + " 106=" + lead + " ";
  return "echo part;open " + name + ".kvr;command 162;command " + path + std::to_string(115 + part.entry) +
         "=1;command 4005;answer FIOPONMSE 111=1;command 4006;set 170=\"Example 3 passes\";press 171;answer FIOTECNO " +
         (part.punch ? "154=1 152=1" : "153=1 151=1") + ";command 151;command 301;set 100=Part;press 110;set 102=1;" +
         "press 112;press 1;";
}

// KELVORANE_DIES=1000 for a longer run, which also counts how the parts end.
TEST(wire_sweep, no_punch_comes_loose_without_a_warning) {
  const char* wanted = std::getenv("KELVORANE_DIES");
  const int count = wanted ? std::atoi(wanted) : 16;
  constexpr int batch = 16;
  std::map<std::string, int> outcomes;
  for (int first = 0; first < count; first += batch) {
    tdrive program;
    std::vector<tcut_part> parts;
    std::string script;
    for (int seed = first; seed < first + batch; ++seed) {
      trandom_contours random(seed);
      parts.push_back(random_part(random));
      const std::string name = "p" + std::to_string(seed);
      tdocument drawing;
      drawing.create_object("Contour", tt_traj)->set_elements(parts.back().contour);
      ASSERT_EQ(write_drawing_file(drawing, program.folder() / (name + ".kvr")), 0);
      drawing.file.close();
      script += script_for(parts.back(), name);
    }
    std::string all = program.run(steps(script));
    for (int i = 0; i < batch; ++i) {
      all.erase(0, all.find("part\n") + 5);
      const std::string told = all.substr(0, all.find("part\n"));
      const tcut_part& part = parts[i];
      const std::string kind = std::string(part.punch ? "punch" : "die") + (part.tapered ? ", tapered" : "");
      const bool warned = told.find("error 487 \"Cut\"") != std::string::npos;
      double kerf = 0;
      const tmoves records =
          milling_test::records_in(program.folder() / ("p" + std::to_string(first + i) + ".000.seq"));
      const std::vector<tpoint> cut = main_cut(records, kerf);
      const bool loose = is_loose(cut, kerf);
      EXPECT_FALSE(!part.tapered && cuts_part(records, part)) << "seed " << first + i << " " << kind;
      EXPECT_TRUE(warned || !loose) << "seed " << first + i << " " << kind << " r " << part.radius << " " << part.entry
                                    << told;
      EXPECT_TRUE(!warned || is_loose(cut, kerf + stop / 4 + 0.05)) << "seed " << first + i << " " << kind;
      const std::size_t error = told.find("error ");
      ++outcomes[kind + (loose ? " loose" : "") + (error == std::string::npos ? "" : " " + told.substr(error, 9))];
    }
  }
  if (wanted)
    for (const auto& [outcome, times] : outcomes) std::cout << times << " " << outcome << "\n";
}

}  // namespace
}  // namespace kv
