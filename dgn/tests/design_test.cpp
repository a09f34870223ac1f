#include "dgn/tests/design_files.hpp"

#include <gtest/gtest.h>

namespace kv::dgn {
namespace {

const tdesign_writer v7{7}, v8{8};

// The types of the graphic elements, a header's with the count of its components, and then the error.
std::string outline(const tdesign& design) {
  std::string words;
  for (const tdesign_element& e : design.elements)
    if (e.graphic) words += std::to_string(e.type) + (e.components > 0 ? "+" + std::to_string(e.components) : "") + " ";
  return words + "= " + std::to_string(design.error);
}

std::string outline(const std::string& file) { return outline(design_of(file)); }
std::string outline(const tstreams& streams) { return outline(tcompound_writer().file(streams)); }

tpieces a_line(const tdesign_writer& w) { return w.line_between({}, {1, 2, 3}); }
tpieces a_shape(const tdesign_writer& w) { return w.row_of(shape, {{}, {1, 0}, {0, 1}, {}}); }

// Bytes that don't pack well, so that a stream of them lies in large sectors.
tpieces many_lines(int count) {
  tpieces lines;
  for (int i = 0; i < count; ++i) lines.push_back(v8.line_between({std::sin(i)}, {0, std::cos(i)})[0]);
  return lines;
}

TEST(design, headers_count_only_the_components_that_are_handed_over) {
  for (const tdesign_writer& w : all_forms()) {
    const tpieces inner = w.group(chain, a_line(w) + w.deleted(a_line(w))), gone = w.deleted(w.group(cell, inner));
    EXPECT_EQ(outline(w.file(w.group(cell, inner + gone + a_shape(w)) + gone + w.group(cell, {}) + a_line(w))),
              "2+3 12+1 3 6 2 3 = 0")
        << name_of(w);
  }
  EXPECT_EQ(outline(v8.file(v8.invisible(v8.group(cell, a_line(v8))) + a_shape(v8))), "6 = 0");
}

TEST(design, v7_numbers_have_their_high_words_first) {
  tpieces round = v7.arc_about({}, 1, 1, v7.turned(0), 0, 0);
  // 90 degrees, -1 degree, 1 and -1.5 - 2^-23.
  put(round[0], 36, {"\xEE\x01\x80\x62\x05\x80\x40\x7E\x80\x40\0\0\0\0\0\0\xC0\xC0\x01\0\0\0\0\0", 24});
  const auto read = std::get<tellipse>(design_of(v7.file(round)).elements.back().data);
  EXPECT_DOUBLE_EQ(read.start, std::numbers::pi / 2);
  EXPECT_DOUBLE_EQ(read.sweep, -std::numbers::pi / 180);
  EXPECT_EQ(read.primary, 1);
  EXPECT_EQ(read.secondary, -1.5 - 0x1p-23);
}

TEST(design, a_v7_spline_ends_before_the_first_element_that_is_no_component) {
  tpieces bent = v7.spline_of({.poles = {{}, {1, 1}, {2, 0}}});
  bent[0][39] = 1;
  EXPECT_EQ(outline(v7.file(bent + a_line(v7))), "27+1 21 3 = 0");
}

TEST(design, v8_streams_follow_each_other_by_number_and_a_header_goes_on_in_the_next) {
  const tpieces whole = v8.group(chain, a_line(v8) + a_shape(v8));
  tstreams streams = v8.streams({});
  streams["Dgn-Md/#000000/Dgn^G/$2"] = v8.stream_of({{whole[0], whole[1]}});
  streams["Dgn-Md/#000000/Dgn^G/$10"] = v8.stream_of({{whole[2], whole[1]}});
  EXPECT_EQ(outline(streams), "12+2 3 6 3 = 0");
}

TEST(design, v8_containers_of_every_shape_are_read) {
  const tstreams streams = v8.streams(many_lines(400));
  const std::size_t padding = 512 - streams.at("Dgn-Md/#000000/Dgn^G/$1").size() % 512;
  const std::string plain = tcompound_writer().file(streams);
  for (const std::string& file : {plain.substr(0, plain.size() - padding), tcompound_writer(12).file(streams)})
    EXPECT_EQ(design_of(file).elements.size(), 400u);

  // So much lies before the elements that only the second of the further lists leads to them.
  tstreams large = streams;
  large["A picture"] = std::string(240 * 128 * 512, '\0');
  EXPECT_EQ(design_of(tcompound_writer().file(large)).elements.size(), 400u);
}

TEST(design, the_first_model_that_shows_something_stands_in_for_the_default_one) {
  tstreams streams = v8.streams(v8.invisible(a_line(v8)));
  streams["Dgn-Md/#000001/Dgn~Mh"] = v8.model_head(10);
  streams["Dgn-Md/#000002/Dgn~Mh"] = v8.model_head(20);
  streams["Dgn-Md/#000002/Dgn^G/$1"] = v8.stream_of(a_shape(v8));
  const tdesign design = design_of(tcompound_writer().file(streams));
  EXPECT_EQ(outline(design), "6 = 0");
  EXPECT_EQ(design.scales, (std::vector<double>{20, 1000, 10}));

  streams["Dgn-Md/#000000/Dgn^G/$1"] = v8.stream_of(a_line(v8));
  EXPECT_EQ(outline(streams), "3 = 0");
  streams["Dgn-Md/#000000/Dgn^G/$1"].pop_back();
  EXPECT_EQ(outline(streams), "= 100");
}

TEST(design, a_flat_v8_shared_cell_has_two_rows) {
  tpieces placed = v8.placed({.name = "A"});
  placed[0].erase(192, 64);
  put(placed[0], 4, bytes_for(placed[0].size() / 2 | std::size_t{96} << 32));
  for (int i = 0; i < 6; ++i) put(placed[0], 144 + 8 * i, bytes_for(i + 1.0));
  const auto read = std::get<tshared_cell>(design_of(v8.file(placed)).elements.at(0).data);
  EXPECT_EQ(read.name, "A");
  EXPECT_EQ(read.matrix, (std::array<tvector, 3>{{{1, 2, 0}, {3, 4, 0}, {0, 0, 1}}}));
  EXPECT_EQ(read.origin, (tvector{5, 6, 0}));
}

TEST(design, what_is_no_design_or_is_locked_gives_only_its_error) {
  auto v8_with = [](const std::string& path, const std::string& stream) {
    tstreams streams = v8.streams(a_line(v8));
    streams[path] = stream;
    return tcompound_writer().file(streams);
  };
  std::string no_scale = v7.file(a_line(v7));
  put(no_scale, 1112, bytes_for(0));
  const std::pair<std::string, int> cases[] = {
      {"", 100},
      {std::string("\x08\x05\x17\0", 4) + std::string(2000, '\0'), 100},
      {v7.file({}).substr(0, 1500), 100},
      {no_scale, 100},
      {tcompound_writer().file({{"Letter", "Dear customer"}}), 100},
      {v8_with("Dgn~H", v8.file_head(9)), 480},
      {v8_with("Dgn~H", std::string(60, 'k')), 480},
      {v8_with("Dgn-Md/#000000/Dgn~Mh", std::string(60, 'k')), 480},
      {v8_with("Dgn-Md/#000000/Dgn~Mh", v8.model_head(0)), 100},
  };
  for (const auto& [file, error] : cases) {
    const tdesign design = design_of(file);
    EXPECT_EQ(design.error, error);
    EXPECT_TRUE(design.scales.empty() && design.elements.empty());
  }
}

TEST(design, damage_is_told_and_what_is_sound_stays) {
  for (const tdesign_writer& w : {v7, v8}) {
    tpieces boastful = a_shape(w);
    put(boastful[0], w.version == 7 ? 36 : 104, std::string(w.version == 7 ? 2 : 4, '\xFF'));
    EXPECT_EQ(outline(w.file(a_line(w) + boastful + a_line(w))), "3 3 = 100");
  }

  const std::string file = v7.file(v7.group(chain, a_line(v7) + a_line(v7)));
  const std::size_t end = file.rfind("\xFF\xFF");
  EXPECT_EQ(outline(file.substr(0, end)), "12+2 3 3 = 0");
  EXPECT_EQ(outline(file.substr(0, end - 1)), "12+1 3 = 100");
  EXPECT_EQ(outline(file.substr(0, end - 52)), "12+1 3 = 100");

  tpieces cut_chain = v8.group(chain, a_line(v8) + a_line(v8));
  cut_chain.pop_back();
  EXPECT_EQ(outline(v8.file(cut_chain)), "12+1 3 = 100");

  tstreams streams = v8.streams(a_line(v8));
  (streams["Dgn-Md/#000000/Dgn^G/$2"] = v8.stream_of(a_shape(v8))).back() ^= 1;  // its checksum
  EXPECT_EQ(outline(streams), "3 = 100");
}

TEST(design, chains_and_folders_that_run_in_a_ring_end) {
  const std::string file = v8.file(many_lines(400));
  std::string ring = file;
  const auto last_sector = static_cast<std::uint32_t>(file.size() / 512 - 2);
  put(ring, 512 + 4 * (last_sector - 1), bytes_for(last_sector - 2));
  EXPECT_EQ(outline(ring), "= 100");

  ring = file;
  put(ring, ring.find(utf16("Dgn-Md")) + 68, bytes_for(1) + bytes_for(1));
  EXPECT_EQ(design_of(ring).error, 100);
}

}  // namespace
}  // namespace kv::dgn
