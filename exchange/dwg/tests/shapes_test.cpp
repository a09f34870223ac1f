// What the reader works out itself: splines through points, the edges of solids, and pictures.
#include "exchange/dwg/solids/solid_edges.hpp"
#include "exchange/dwg/tests/imports.hpp"

namespace kv::dwg_test {
namespace {

tspline_curve curve_of(const tnurbs& spline) {
  return spline_init_nurbs(spline.degree, spline.points, spline.knots, spline.weights).value();
}

bool same(const tpoint3& a, const tpoint3& b) { return length(a - b) < 1e-7; }

// --- splines through points

TEST(dwg_fit_points, give_the_one_curve_that_meets_all_conditions) {
  using enum tfit_points::tsteps;
  const std::vector<tpoint3> points{{0, 0, 0}, {9, 0, 0}, {9, 16, 0}, {9, 16, 4}};
  const std::pair<tfit_points, std::vector<double>> cases[] = {
      {{points}, {0, 9, 25, 29}},
      {{points, {0, 3, 0}, {}, root_of_chord}, {0, 3, 7, 9}},
      {{points, {}, {2, 0, 1}, even}, {0, 1, 2, 3}},
      {{points, {}, {}, chord, true}, {0, 9, 25, 29, 29 + std::sqrt(353.0)}}};
  for (const auto& [fit, parameters] : cases) {
    tdrawing_writer file;
    file.spline_through(fit);
    const auto curve = curve_of(std::get<tnurbs>(read_drawing(file.bytes()).blocks[0].entities.at(0).figures[0].shape));
    ASSERT_EQ(std::vector(curve.boundaries().begin(), curve.boundaries().end()), parameters);
    for (std::size_t i = 0; i < parameters.size(); ++i) {
      const tcurve_motion before = curve.motion(parameters[i]), behind = curve.motion(parameters[i], tside::behind);
      EXPECT_TRUE(same(before.point, points[i % points.size()]));
      EXPECT_TRUE(same(before.velocity, behind.velocity));
      EXPECT_TRUE(same(before.acceleration, behind.acceleration));
    }
    const tcurve_motion start = curve.motion(0), end = curve.motion(parameters.back());
    if (fit.closed) {
      EXPECT_TRUE(same(start.velocity, end.velocity));
      EXPECT_TRUE(same(start.acceleration, end.acceleration));
    } else {
      EXPECT_TRUE(same(fit.start_tangent == tpoint3{} ? start.acceleration : start.velocity, fit.start_tangent));
      EXPECT_TRUE(same(fit.end_tangent == tpoint3{} ? end.acceleration : end.velocity, fit.end_tangent));
    }
  }
}

// --- regions and solids

// Records 0 to 3 are two vertices and their points, 4 is an edge between them, and 5 its curve.
std::string shape_text(const std::string& from, const std::string& to, const std::string& sense,
                       const std::string& curve) {
  return "400 0 1 0\n4 head\n1 1e-06 1e-10\nvertex $-1 $4 $2 #\ntvertex-vertex $-1 $4 $3 0.1 #\npoint $-1 " + from +
         " #\npoint $-1 " + to + " #\nedge $-1 $0 $1 $-1 $5 " + sense + " #\n" + curve + " #\n";
}

std::string words_of_region(const std::string& text) {
  tdrawing_writer file(r2000);
  file.region(text + "End-of-data");
  return words_of(file);
}

TEST(dwg_solids, give_their_edges) {
  const std::string straight = "straight-curve $-1 0 0 0 1 0 0 I I",
                    circle = "ellipse-curve $-1 0 0 0 0 0 1 5 0 0 1 I I";
  const std::string square = "{ exactcur full nubs 1 closed 5 0 1 1 1 2 1 3 1 4 1 0 0 0 4 0 0 4 4 0 0 4 0 0 0 0 0 }";
  const std::string quarter = "{ exactcur nurbs 2 open 2 3 2 3.5 2 5 0 0 1 5 5 0 0.70710678118654752 0 5 0 1 }";
  const std::pair<std::string, std::string> cases[] = {
      {shape_text("1 2 3", "4 5 6", "forward", straight), "line 1 2 4 5"},
      {shape_text("1 2 3", "4 5 6", "0", straight) +
           "name-attrib $-1 @5 a # b #\ntransform $-1 0 1 0 -1 0 0 0 0 1 100 0 0 2 rotate #\n",
       "line 96 2 90 8"},
      {shape_text("5 0 0", "0 5 0", "forward", circle), "arc 5 0 to 0 5 r 5"},
      {shape_text("5 0 0", "0 5 0", "1", circle), "arc 0 5 to 5 0 r 5"},
      {shape_text("3 4 0", "3 4 0", "forward", circle), "circle 0 0 r 5"},
      {shape_text("3 4 0", "4 3 0", "reversed", "intcurve-curve $-1 forward " + quarter), "arc 4 3 to 3 4 r 5"},
      {shape_text("1 0 0", "3 0 0", "forward", "intcurve-curve $-1 forward " + square), "line 1 0 3 0"},
      {shape_text("1 0 0", "0 4 0", "forward", "intcurve-curve $-1 reversed " + square), "line 0 4 0 0; line 0 0 1 0"},
      {shape_text("5 0 0", "0 5 0", "forward", "intcurve-curve $-1 forward { ref 1 }") + "other $-1 { a } " + quarter +
           " #\n",
       "arc 5 0 to 0 5 r 5"},
      {shape_text("1 2 3", "4 5 6", "forward", "intcurve-curve $-1 forward { lawintcur nullbs }"), ""},
      {shape_text("1 2 3", "4 5 6", "forward", straight) + "edge $-1 $0 $0 $-1 $-1 forward #\n", "line 1 2 4 5"},
      {shape_text("1 2 3", "4 5 6", "forward", straight) + "edge $-1 $0 $9 $-1 $5 forward #\n", " error 100"},
      {shape_text("1 2", "4 5 6", "forward", straight), " error 100"},
      {shape_text("1 2 3", "4 5 6", "forward", "intcurve-curve $-1 forward { exactcur nubs 3 open 2000000000 }"),
       " error 100"},
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(words_of_region(text), expected) << text;
}

std::string binary_shape() {
  auto word = [](char tag, const std::string& text) { return std::string{tag, static_cast<char>(text.size())} + text; };
  auto pointer = [](int record) { return '\14' + u32(record); };
  auto real = [](double value) { return '\6' + numbers<double>(value); };
  auto record = [&](const std::string& name, const std::string& items) {
    return word(13, name) + pointer(-1) + '\4' + u32(-1) + (name == "transform" ? "" : pointer(-1)) + items + '\21';
  };
  auto point = [](double x, double y, double z) { return '\23' + numbers<double>(x, y, z); };
  return "ASM BinaryFile4" + u32(21800, 0, 1, 0) + word(7, "a") + word(7, "b") + word(7, "c") + real(1) + real(1) +
         real(1) + record("point", point(5, 0, 0)) + record("point", point(0, 5, 0)) +
         record("vertex", pointer(4) + '\4' + u32(2) + pointer(0)) + record("vertex", pointer(4) + pointer(1)) +
         record("edge", pointer(2) + real(0) + pointer(3) + real(1) + pointer(-1) + pointer(5) + '\12') +
         word(14, "ellipse") + record("curve", point(0, 0, 0) + point(0, 0, 1) + point(5, 0, 0) + real(1)) +
         record("transform", word(7, "1 0 0 0 1 0 0 0 1 10 0 0 1 no_rotate")) + word(14, "End") + word(14, "of") +
         word(13, "data");
}

// Segment 1 is the index, 2 has the entity's entry, and 3 and 4 may be pages.
std::string store_with(thandle entity, const std::string& shape, bool in_pages) {
  const std::string data =
      in_pages ? u32(0xBB106BB1) + u64(shape.size()) + u32(2) + zeros(20) + u32(3, 0, 4, 0) : u32(shape.size()) + shape;
  const std::string segments[] = {"", zeros(48) + u32(2, 0, 0, 0, 0, 2, 4, 0),
                                  filled(filled(zeros(36) + u32(5), 60) + u64(entity) + u32(3), 83) + data,
                                  zeros(72) + u64(50) + shape.substr(0, 50),
                                  zeros(72) + u64(shape.size() - 50) + shape.substr(50)};
  std::string store = zeros(44), list = zeros(48);
  for (const std::string& segment : segments) {
    list += u64(store.size()) + u32(segment.size());
    store += segment;
  }
  return store.replace(24, 20, u32(store.size(), 0, 5, 0, 1)) + list;
}

TEST(dwg_solids, in_binary_stand_in_the_entity_or_in_the_store) {
  const std::string expected = "arc 10 5 to 15 0 r 5";
  tdrawing_writer older(r2007);
  older.add(0x26).data.bits(1, 2).shorts({2}).bytes(binary_shape() + "what follows");
  older.add(0x26).data.bits(1);  // empty
  EXPECT_EQ(words_of(older), expected);

  tdrawing_writer newer(r2013);
  tdraft& solid = newer.add(0x26);
  solid.in_store = true;
  EXPECT_EQ(words_of(newer), " error 100");
  for (const bool in_pages : {false, true}) {
    newer.store = store_with(solid.handle, binary_shape(), in_pages);
    EXPECT_EQ(words_of(newer), expected);
  }
}

TEST(dwg_solids, take_any_damage) {
  const std::string spline = "intcurve-curve $-1 0 { a nurbs 2 open 3 0 2 1 1 2 2 0 0 0 1 2 2 0 2 4 2 0 1 6 0 0 1 }";
  for (const std::string& sound : {binary_shape(), shape_text("1 1 0", "5 1 0", "0", spline)}) {
    EXPECT_EQ(solid_edges(sound).value().size(), 1u);
    for (std::size_t at = 0; at < sound.size(); ++at) {
      solid_edges(sound.substr(0, at));
      for (const char byte : {'\0', '\xFF', '9', '-', '#'}) solid_edges(std::string(sound).replace(at, 1, 1, byte));
    }
  }
}

// --- pictures

template <class... Values>
std::string order(int kind, Values... values) {
  return u32(8 + 8 * sizeof...(values), kind) + numbers<double>(values...);
}

std::string order_of_bytes(int kind, const std::string& data) { return u32(8 + data.size(), kind) + data; }

tdrawing_writer with_proxy(const std::string& orders, tversion version = r2018) {
  tdrawing_writer file(version);
  file.add_layer("walls");
  file.add(file.add_class("AddOnWall", "WALL")).picture = zeros(8) + orders;
  file.add(file.add_class("AcDbTable", "TABLE")).picture = zeros(8) + orders;
  return file;
}

TEST(dwg_proxies, give_the_curves_of_their_pictures) {
  const std::string three_points = u32(3) + numbers<double>(0, 0, 0, 4, 0, 0, 4, 3, 0);
  const std::string circle = order(2, 1, 2, 0, 3, 0, 0, -1),
                    moved = order(29, 1, 0, 0, 10, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1);
  const std::string turned = order(30, 0, -2, 0, 0, 2, 0, 0, 0, 0, 0, 2, 0, 0, 0, 0, 1), pop = order_of_bytes(31, "");
  tbit_writer light(r2018);
  write_light_polyline(light, r2018, {{{{0, 0}, 1}, {{4, 0}}}});
  const std::pair<std::string, std::string> cases[] = {
      {order_of_bytes(10, "a text") + circle, "circle 1 2 r 3"},
      {order(3, 5, 0, 0, 0, 5, 0, -3, 4, 0), "circle 0 0 r 5"},
      {order(4, 1, 2, 0, 3, 0, 0, 1, 0, 7, 0, pi / 2), "arc 1 5 to -2 2 r 3"},
      {order(5, 0, 5, 0, 5, 0, 0, -5, 0, 0), "arc 0 5 to -5 0 r -5"},
      {order(5, 0, 0, 0, 1, 1, 0, 2, 2, 0), "line 0 0 2 2"},
      {order(44, 1, 2, 0, 0, 0, 1, 3, 3, 0, pi / 2, pi), "arc -2 2 to 1 -1 r 3"},
      {order_of_bytes(32, three_points + zeros(24)), "line 0 0 4 0; line 4 0 4 3"},
      {order_of_bytes(7, three_points), "line 0 0 4 0; line 4 0 4 3; line 4 3 0 0"},
      {order_of_bytes(33, u32(light.written().size()) + light.written()), "arc 0 0 to 4 0 r 2"},
      {moved + turned + circle + pop + circle + pop + pop + circle, "circle 6 2 r 6; circle 11 2 r 3; circle 1 2 r 3"},
      {circle + order_of_bytes(6, u32(1'000'000'000)), " error 100"},
      {circle + u32(0, 2), " error 100"}};
  for (const auto& [orders, expected] : cases) EXPECT_EQ(words_of(with_proxy(orders)), expected);

  for (const tversion version : all_versions) {
    const tlayered_import found = imported(with_proxy(circle + order_of_bytes(16, u32(1)) + circle, version));
    ASSERT_EQ(found.elements.size(), 2u) << version;
    EXPECT_EQ(found.layers[element_layer(found.elements[0])], "0");
    EXPECT_EQ(found.layers[element_layer(found.elements[1])], "walls");
  }
}

}  // namespace
}  // namespace kv::dwg_test
