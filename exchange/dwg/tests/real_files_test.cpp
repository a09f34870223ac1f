// Drawings of other programs are not ours to hand on. Where a folder of them is at hand, with a table of what each
// shall give, they are read too: KELVORANE_DRAWINGS names the folder that holds dwg/.
#include "exchange/dwg/conversion.hpp"
#include "exchange/tests/drawings.hpp"

#include <map>
#include <sstream>

namespace kv::dwg {
namespace {

// "arc=7 circle=8"
std::string kinds_in(const tblock& block) {
  using namespace object_type;
  const std::map<int, std::string> names{
      {insert, "insert"}, {polyline_2d, "poly2d"}, {polyline_3d, "poly3d"},   {arc, "arc"},
      {circle, "circle"}, {line, "line"},          {point, "point"},          {face, "face"},
      {mesh, "mesh"},     {quadrangle, "solid"},   {ellipse, "ellipse"},      {spline, "spline"},
      {region, "region"}, {solid, "solid3d"},      {light_polyline, "light"}, {proxy, "proxy"}};
  std::map<std::string, int> counts;
  for (const tentity& entity : block.entities)
    if (names.contains(entity.type)) ++counts[names.at(entity.type)];
  std::string words;
  for (const auto& [name, count] : counts) words += (words.empty() ? "" : " ") + name + "=" + int_to_str(count);
  return words;
}

// Length, count of points and box.
void expect_measures(const std::vector<telement>& elements, std::istream& expected) {
  double length = 0, told_length = 0;
  int points = 0, told_points = 0;
  tbox box, told;
  for (const telement& e : elements) {
    if (e.kind() == trpon) ++points;
    else length += element_length(e);
    const tbox own = element_bounds(e);
    box = {std::min(box.xmin, own.xmin), std::min(box.ymin, own.ymin), std::max(box.xmax, own.xmax),
           std::max(box.ymax, own.ymax)};
  }
  expected >> told_length >> told_points >> told.xmin >> told.ymin >> told.xmax >> told.ymax;
  EXPECT_NEAR(length, told_length, told_length / 1000);
  EXPECT_EQ(points, told_points);
  for (const auto side : {&tbox::xmin, &tbox::ymin, &tbox::xmax, &tbox::ymax}) EXPECT_NEAR(box.*side, told.*side, 0.01);
}

TEST(dwg_real_files, give_what_their_table_tells) {
  const char* named = std::getenv("KELVORANE_DRAWINGS");
  const tpath folder = (named ? tpath(named) : source_file("../shared/drawings")) / "dwg";
  std::ifstream table((folder / "expected.tsv").native());
  std::string line;
  if (!std::getline(table, line)) GTEST_SKIP() << "no drawings at hand";

  tdwg_options options{{.curves = ls_naoplanar, .deviation = 0.001}};
  options.paper_space = false;
  while (std::getline(table, line)) {
    std::istringstream columns(line);
    std::string name, version, kinds;
    std::size_t layers = 0;
    std::getline(columns >> name >> version >> layers >> std::ws, kinds, '\t');
    SCOPED_TRACE(name);
    const tdrawing drawing = read_drawing(bytes_of(folder / name));
    EXPECT_EQ(drawing.error, 0);
    EXPECT_EQ(drawing.layers.size(), layers);
    ASSERT_FALSE(drawing.blocks.empty());
    EXPECT_EQ(kinds_in(drawing.blocks.front()), kinds);
    expect_measures(convert_drawing(drawing, options).elements, columns);
  }
  EXPECT_EQ(read_drawing(bytes_of(folder / "too_old.dwg")).error, 480);
}

}  // namespace
}  // namespace kv::dwg
