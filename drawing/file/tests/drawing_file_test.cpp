#include "drawing/file/drawing_file.hpp"

#include "common/sequences/sequence_list.hpp"
#include "drawing/derived.hpp"
#include "drawing/file/tests/sample.hpp"
#include "drawing/tests/elements.hpp"
#include "tests/support/scratch.hpp"

#include <algorithm>
#include <csignal>
#include <gtest/gtest.h>
#include <random>
#include <string>
#include <sys/resource.h>
#include <vector>

namespace kv {
namespace {

constexpr int access_denied = 5, damaged = 100, disk_full = 101, no_drawing = 260;

constexpr std::ptrdiff_t same = -1;
std::ptrdiff_t first_difference(const std::string& a, const std::string& b) {
  const auto [in_a, in_b] = std::ranges::mismatch(a, b);
  return in_a == a.end() && in_b == b.end() ? same : in_a - a.begin();
}

std::string item(int kind, const std::vector<float>& values) {
  tbytes_at bytes;
  bytes.put<std::uint8_t>(0, static_cast<std::uint8_t>(kind));
  for (std::size_t i = 0; i < values.size(); ++i) bytes.put<float>(1 + 4 * i, values[i]);
  return bytes.sized(25);
}

std::string object_item(std::int32_t id) {
  return tbytes_at().put<std::uint8_t>(0, 1).put<std::int32_t>(1, id).sized(25);
}

telement path_line(const tpoint& start, const tpoint& end) {
  telement element = line(start, end);
  set_element_comp_register(element, 4);
  set_element_compensation(element, cp_esq);
  set_element_comp_value(element, 2.5F);
  set_element_feed(element, 120);
  return element;
}

telement hole(const tpoint& centre, double radius) {
  telement element = circle(centre, radius);
  element.put<std::uint8_t>(39, 1);
  element.put<float>(81, 0.5F);
  element.put<std::uint8_t>(85, 9);
  return element;
}

// A construction, a path, a text and ordered points with the path that links them.
tsample drawing(int version, int sub_version = 9) {
  tsample sample{.version = version, .sub_version = sub_version, .last_id = 40};
  // A path knows the ids that it came from.
  tbytes_at parameters;
  parameters.put<std::uint8_t>(2, 6);
  if (version == 45) parameters.put<std::int32_t>(4, 31).put<std::int32_t>(360, 32);
  else parameters.put<std::uint16_t>(4, 31).put<std::uint16_t>(182, 32);
  sample.objects = {
      {.type = tt_cons,
       .id = 1,
       .name = "Constru\xE7\xE3o",
       .elements = {line({0, 0}, {10, 5}), arc({3, 4}, -5, 1, 2), circle({7, 7}, 3), hole({1, 1}, 4)}},
      {.type = tt_traj,
       .id = 31,
       .height = -4.5,
       .name = "Trajetoria 0001",
       .parameters = parameters,
       .level = 17,
       .elements = {path_line({0, 0}, {3, 0}), path_line({3, 0}, {3, 9})}},
      {.type = tt_text, .id = 33, .height = 1, .name = "texto", .level = 255, .elements = {line({1, 1}, {2, 2})}},
      {.type = tt_ordp,
       .id = 34,
       .derived = 35,
       .name = "Pontos Ordenados",
       .elements = {point(0, 0), point(4, 0), point(4, 3)}},
      {.type = tt_liga, .id = 35, .source = 34},
  };
  sample.sequences = {
      {.number = 2, .machine = 1, .name = "Ordem 2", .comment = "alum\xEDnio", .items = {object_item(31)}},
      {.number = 63, .machine = 3, .name = "", .comment = "", .items = {item(sq_pla, {5, 6}), item(sq_dis, {7})}}};
  return sample;
}

class DrawingFile : public ::testing::Test {
 protected:
  int read(const std::string& bytes) { return read_drawing_file(view, scratch.file("part.kvr", bytes)); }
  std::string written(tsaving saving = tsaving::plain) {
    EXPECT_EQ(write_drawing_file(view, scratch / "written.kvr", saving), 0);
    view.file.close();
    return bytes_of(scratch / "written.kvr");
  }
  void expect_new_document() {
    EXPECT_EQ(view.name(), tpath("sem_nome.kvr"));
    EXPECT_EQ(view.object_count(), 1);
    EXPECT_EQ(view.construction().element_count(), 0);
    EXPECT_EQ(count_sequences(view.sequences()), 0);
    EXPECT_FALSE(view.file.is_open());
    EXPECT_FALSE(view.any_modified());
  }

  tscratch scratch;
  tgraphic_view view;
};

TEST_F(DrawingFile, ReadsEverythingAndWritesItBack) {
  for (int version : {40, 45, 46}) {
    tsample sample = drawing(std::min(version, 45));
    sample.second_form = version == 46;
    ASSERT_EQ(read(sample.bytes()), 0);
    EXPECT_EQ(view.file_variant, version - 40 - (version > 40 ? 4 : 0));
    EXPECT_EQ(view.name(), scratch / "part.kvr");
    EXPECT_TRUE(view.file.is_open());
    EXPECT_FALSE(view.any_modified());

    EXPECT_EQ(view.description(), "Flange");
    EXPECT_EQ(view.counters.path, 12);
    EXPECT_EQ(view.counters.operation, 7);
    EXPECT_EQ(view.counters.cycle, 5);
    EXPECT_EQ(view.counters.machining[0], 3);
    EXPECT_EQ(view.counters.machining[12], 112);
    EXPECT_EQ(view.shown_identities.bits, 0x1E);
    EXPECT_EQ(view.hidden_levels.count(), 2U);
    EXPECT_TRUE(view.hidden_levels[1] && view.hidden_levels[255]);

    ASSERT_EQ(view.object_count(), 5);
    const tdrawing_object& path = *view.object_at(2);
    EXPECT_EQ(path.type, tt_traj);
    EXPECT_EQ(path.id(), 31);
    EXPECT_EQ(path.height, -4.5);
    EXPECT_EQ(path.level, 17);
    EXPECT_EQ(path.name(), "Trajetoria 0001");
    EXPECT_EQ(path.parameters.get<std::int32_t>(360), 32);
    EXPECT_EQ(path.get_element(2), sample.objects[1].elements[1]);
    // The linking path is built again: two steps, each with an arrow.
    EXPECT_EQ(view.object_at(4)->derived_link(), view.object_at(5));
    EXPECT_EQ(view.object_at(5)->element_count(), 4);

    const tsequence& sequence = sequence_at(view.sequences(), 1);
    EXPECT_EQ(sequence.number, 2);
    EXPECT_EQ(sequence.machine, maq_fresa);
    EXPECT_EQ(sequence.name, "Ordem 2");
    EXPECT_EQ(sequence.comment, "alum\xEDnio");
    EXPECT_TRUE(sequence.items.at(0).machines(31));

    sample.last_id += 4;  // one for each object read
    EXPECT_EQ(first_difference(written(), sample.bytes()), same) << version;
  }
}

}  // namespace
}  // namespace kv
