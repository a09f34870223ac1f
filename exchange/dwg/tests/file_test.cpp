#include "exchange/dwg/file/unpack.hpp"
#include "exchange/dwg/tests/imports.hpp"

#include <random>

namespace kv::dwg_test {
namespace {

using namespace std::string_literals;

TEST(dwg_unpacking, of_2004) {
  const std::pair<std::string, std::optional<std::string>> cases[] = {
      {"\1abcd\x11", "abcd"},
      {"\x14xyz\x11", "xyz"},
      {"\1abcd\x66\0XY\x11"s, "abcdcdcdcXY"},      // a short match that reaches into itself, and its run
      {"\1abcd\x4C\0\1efgh\x11"s, "abcdabcefgh"},  // a run of its own behind a match
      {"\1abcd\x20\2\1\0!\x11"s, "abc" + std::string(36, 'd') + "!"},
      {"\1abcd\x4C\1\x11", {}},           // from before the start
      {"\1abcd\1efgh\x11", {}},           // a run behind a run
      {"\1abcd\x20\0\0\1\0\0\x11"s, {}},  // more than the most
      {"\1abcd", {}},
      {"\0\0\0"s, {}}};
  for (const auto& [packed, unpacked] : cases) EXPECT_EQ(unpack_2004(packed, 100), unpacked) << packed;

  std::string far = packed_2004("abcd" + zeros(0x8001));
  far.insert(far.size() - 1, "\x1A\x14\0"s);
  EXPECT_EQ(unpack_2004(far, 0x9000), "abcd" + zeros(0x8001) + "abcd");
}

TEST(dwg_unpacking, of_2007) {
  const std::string start = "\x20\0\0\4abcd"s;
  const std::pair<std::string, std::optional<std::string>> cases[] = {
      {"\x20\0\0\6abcdef"s, "fbcdea"},
      {"\x09"
       "ABCDEFGH-abcdefgh",
       "abcdefgh-ABCDEFGH"},
      {"\x0F\x0B"
       "11111111222222223333333344444444ab",
       "44444444333333332222222211111111ba"},
      {start + "\x53\2XY", "abcdabcdaYX"},
      {start + "\x11\1\0\0"s + "12345678", "abcdcdcd12345678"},
      {start + "\x30\0\xF1\0\0"s, "abc" + std::string(24, 'd')},
      {start + "\x00\0\x81!"s, "abc" + std::string(36, 'd') + "!"},
      {start + "\x22\4\0\x08"s, "abcdabcdabcdab"},
      {start + "\x29\0\0\1\0"s, "abc" + std::string(266, 'd')},
      {start + "\x54\0"s, {}},
      {start + "\x22\0\0\x08"s, {}},
      {start + "\x29\0\0\1\x08"s, {}},
      {start + "\x53", {}}};
  for (const auto& [packed, unpacked] : cases) EXPECT_EQ(unpack_2007(packed, 300), unpacked) << packed;
  EXPECT_EQ(unpack_2007("\x0F\xFF\xFF\xFF\3\0"s + zeros(23 + 255 + 65535 + 3), 70'000), zeros(23 + 255 + 65535 + 3));
}

TEST(dwg_containers, give_their_sections_back) {
  for (const tversion version : {r2004, r2007}) {
    tsections sections = tfile_writer(version).sections();
    sections.store = zeros(700) + "pages of zeros are not stored" + zeros(700);
    const tsections read = read_sections(in_container(sections));
    EXPECT_EQ(read.error, 0);
    EXPECT_EQ(named_sections(read), named_sections(sections));
  }
}

TEST(dwg_containers, take_no_memory_for_sizes_that_are_only_told) {
  tsections sections = tfile_writer(r2018).sections();
  sections.store = std::string(0x1234, 's');
  std::string file = in_container(sections);
  file.replace(file.rfind(u64(0x1234)), 8, u64(1'000'000'000));
  const tsections read = read_sections(file);
  EXPECT_EQ(read.error, 100);
  EXPECT_LT(read.store.size(), 0x2000u);
}

TEST(dwg_files, that_cannot_be_read_say_why) {
  std::string with_password = tfile_writer(r2007).bytes(), encrypted = tfile_writer(r2004).bytes();
  with_password[0x18] = 1;
  encrypted[encrypted.find("AcDb:Handles") - 4] = 1;
  const std::pair<std::string, int> cases[] = {{"AC1009" + zeros(99), 480},
                                               {"AC2.10" + zeros(99), 480},
                                               {"AC1.2" + zeros(99), 480},
                                               {"AC1040" + zeros(99), 480},
                                               {with_password, 480},
                                               {encrypted, 480},
                                               {"", 100},
                                               {"ACTIONS", 100},
                                               {"AC1015", 100},
                                               {"AC1021" + zeros(2000), 100},
                                               {"AC1032" + zeros(2000), 100}};
  tscratch folder;
  tgraphic_view view;
  for (const auto& [bytes, error] : cases) {
    const tlayered_import found = import_dwg(view, folder.file("a.dwg", bytes), {});
    EXPECT_EQ(found.error, error) << bytes.substr(0, 6);
    EXPECT_TRUE(found.elements.empty());
  }
  EXPECT_EQ(import_dwg(view, folder / "missing.dwg", {}).error, 2);
}

TEST(dwg_layers, are_named_in_our_code_page) {
  auto shown = [](tversion version, int code_page, std::string_view name) {
    tfile_writer file(version);
    file.code_page = code_page;
    file.add_layer(name);
    return imported(file).layers[1];
  };
  EXPECT_EQ(shown(r14, 850,
                  "Pe\x87"
                  "a"),
            "Peça"_t);
  EXPECT_EQ(shown(r2004, 1252, "\\U+20AC \\U+4E2D \\U+12"), "€ ? \\U+12"_t);
  EXPECT_EQ(shown(r2007, 850, "Peça €"_t), "Peça €"_t);
  EXPECT_EQ(shown(r2018, 1252, std::string(3000, 'n')), std::string(255, 'n'));
}

TEST(dwg_checksum, is_that_of_the_format) { EXPECT_EQ(checksum_of("123456789"), 0x7E6C); }

TEST(dwg_damage, takes_only_the_entity_that_it_strikes) {
  for (const tversion version : all_versions) {
    tdrawing_writer file(version);
    file.point({1, 0});
    file.line({0, 0}, {5, 5}).wrong_checksum = true;
    file.point({2, 0});
    file[file.polyline_2d({{{{0, 0}}, {{1, 0}}, {{1, 1}}}}).members[2]].wrong_checksum = true;
    file.add(0x12).data.point({1, 1, 0});  // breaks off
    file.mesh({{0, 0}, {1, 0}}, {{1, 2, 3, 0}});
    file.add(0x4D).data.shorts({0}).longs({0x7FFFFFFF});
    file.point({3, 0});
    EXPECT_EQ(words_of(file), "point 1 0; point 2 0; point 3 0 error 100") << version;
  }
}

TEST(dwg_damage, lists_in_a_ring_end) {
  for (const tversion version : {r14, r2000, r2004}) {
    tdrawing_writer file(version);
    const thandle first = file.line({0, 0}, {1, 0}).handle;
    file.line({0, 0}, {2, 0}).next = first;
    file[model_space].members.push_back(first);
    file.line({0, 0}, {3, 0});
    file[first].next = first + 1;
    EXPECT_EQ(words_of(file), "line 0 0 1 0; line 0 0 2 0; line 0 0 3 0 error 100") << version;
  }
}

TEST(dwg_damage, never_changes_an_entity) {
  std::mt19937 random(1);
  for (const tversion version : {r14, r2000, r2007, r2018}) {
    tdrawing_writer file(version);
    for (int i = 0; i < 5; ++i) file.line({1.5, 2.5}, {7.5, 2.5});
    const std::string sound = file.bytes();
    for (int run = 0; run < 400; ++run) {
      std::string bytes = sound;
      if (run % 4 == 0) bytes.resize(random() % bytes.size());
      else bytes[random() % bytes.size()] = static_cast<char>(random());
      const tdrawing drawing = read_drawing(bytes);
      std::size_t lines = 0;
      for (const tblock& block : drawing.blocks) {
        for (const tentity& entity : block.entities) {
          const auto& line = std::get<tstraight>(entity.figures.at(0).shape);
          lines += 1;
          EXPECT_TRUE(line.start == tpoint3(1.5, 2.5) && line.end == tpoint3(7.5, 2.5));
        }
      }
      EXPECT_TRUE(lines == 5 || drawing.error != 0) << version << " " << run;
    }
  }
}

}  // namespace
}  // namespace kv::dwg_test
