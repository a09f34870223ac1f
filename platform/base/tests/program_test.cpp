#include "platform/base/program.hpp"

#include "platform/base/settings.hpp"
#include "platform/files/files.hpp"
#include "tests/support/folders.hpp"
#include "tests/support/scratch.hpp"

#include <cstdlib>
#include <gtest/gtest.h>
#include <unistd.h>

namespace kv {
namespace {

KELVORANE_MACHINE_NAMES("Eletroerosão a fio", "Wire EDM", "Electroerosión por hilo", "Électroérosion à fil");

const tmachine_names expected_names = {std::string("Eletroerosão a fio"_t), "Wire EDM",
                                       std::string("Electroerosión por hilo"_t), std::string("Électroérosion à fil"_t)};

TEST(program, tools_and_programs_know_their_folder) {
  EXPECT_EQ(program_folder(), built_file("kelvorane"));
  EXPECT_EQ(own_program(), built_file("tests/kelvo_platform_tests"));

  write_setting(tsettings_root::machine, settings_base, "programa", tsetting("/opt/kelvorane"));
  EXPECT_EQ(program_folder(), tpath("/opt/kelvorane"));
  erase_setting(tsettings_root::machine, settings_base, "programa");
}

// A program folder that may not be written, with a user's folder in front of it.
class program_files : public testing::Test {
 protected:
  program_files() {
    make_folder(shipped / "bib");
    write_setting(tsettings_root::machine, settings_base, "programa", tsetting(shipped));
    setenv("KELVORANE_DATA", own.native().c_str(), 1);
  }
  ~program_files() override {
    erase_setting(tsettings_root::machine, settings_base, "programa");
    setenv("KELVORANE_DATA", outer.c_str(), 1);
  }

  std::string outer = getenv("KELVORANE_DATA");
  tscratch place;
  tpath shipped = place / "shipped", own = place / "own";
};

TEST_F(program_files, a_file_to_write_is_the_users_own_with_all_it_held) {
  place.file("shipped/bib/tecno.ero", "[A]");
  EXPECT_EQ(program_file("bib/TECNO.ero"), shipped / "bib/tecno.ero");

  tpath file;
  ASSERT_EQ(writable_program_file("bib/tecno.ero", file), 0);
  EXPECT_EQ(file, own / "bib/tecno.ero");
  EXPECT_EQ(bytes_of(file), "[A]");
  replace_whole_file(file, "[B]");
  ASSERT_EQ(writable_program_file("bib/tecno.ero", file), 0);
  EXPECT_EQ(bytes_of(program_file("bib/tecno.ero")), "[B]");

  ASSERT_EQ(writable_program_file("fontes/new.pft", file), 0);
  EXPECT_EQ(replace_whole_file(file, "new"), 0);
  EXPECT_EQ(program_file("fontes/new.pft"), own / "fontes/new.pft");
}

TEST_F(program_files, both_folders_are_listed_as_one) {
  make_folder(own / "bib");
  for (const char* name : {"shipped/bib/b.kvr", "shipped/bib/A.kvr", "own/bib/a.kvr", "own/bib/c.kvr", "own/bib/c.ini"})
    place.file(name, "");
  EXPECT_EQ(list_program_files("bib", "*.KVR"), (std::vector<std::string>{"a.kvr", "b.kvr", "c.kvr"}));
}

TEST(program, without_a_folder_of_ones_own_named_files_are_written_in_place_where_that_is_allowed) {
  if (geteuid() != 0) GTEST_SKIP() << "only root can give up its rights";
  tscratch place;
  make_folder(place / "shipped/bib");
  make_folder(place / "home");
  place.file("shipped/bib/a.fre", "a");
  ASSERT_EQ(chown((place / "home").native().c_str(), 65534, 65534), 0);
  auto file_written = [&] {
    unsetenv("KELVORANE_DATA");
    setenv("XDG_DATA_HOME", (place / "home").native().c_str(), 1);
    tpath file;
    return writable_program_file("bib/a.fre", file) == 0 ? file : tpath();
  };
  write_setting(tsettings_root::machine, settings_base, "programa", tsetting(place / "shipped"));
  EXPECT_EQ(tother_program([&] { return file_written() == place / "shipped/bib/a.fre" ? 0 : 1; }).result(), 0);
  EXPECT_EQ(tother_program([&] {
              if (seteuid(65534) != 0) return 1;
              return file_written() == place / "home/kelvorane/bib/a.fre" ? 0 : 2;
            }).result(),
            0);
  erase_setting(tsettings_root::machine, settings_base, "programa");
}

TEST(machine_names, survive_strip_and_copying) {
  tscratch place;
  tpath copy = place / "renamed";
  ASSERT_EQ(copy_file(own_program(), copy), 0);
  ASSERT_EQ(std::system(("strip '" + copy.native() + "'").c_str()), 0);
  EXPECT_EQ(read_machine_names(copy), expected_names);
}

TEST(machine_names, no_other_file_has_any) {
  tscratch place;
  EXPECT_FALSE(read_machine_names(tpath("/bin/sh")));
  EXPECT_FALSE(read_machine_names(place.folder()));
  EXPECT_FALSE(read_machine_names(place / "missing"));
  EXPECT_FALSE(read_machine_names(place.file("text", "#!/bin/sh\n")));
}

TEST(machine_names, a_damaged_program_gives_none_or_its_own) {
  tscratch place;
  tpath copy = place / "copy";
  ASSERT_EQ(copy_file(own_program(), copy), 0);
  tfile file;
  auto check = [&] {
    ASSERT_EQ(file.close(), 0);
    auto found = read_machine_names(copy);
    EXPECT_TRUE(!found || found == expected_names);
    file.open(copy, topen::read_write);
  };
  // Each byte of the header in turn holds something else; then the file ends early.
  std::string head = bytes_of(copy).substr(0, 64);
  file.open(copy, topen::read_write);
  for (std::size_t at = 0; at < head.size(); ++at)
    for (char value : {'\0', '\x7F', '\xFF', head[at]}) {
      file.seek(static_cast<std::int64_t>(at));
      file.write_record(value);
      check();
    }
  for (std::int64_t size = file.size() - 1; size > 0; size = size * 3 / 4) {
    file.seek(size);
    file.truncate();
    check();
  }
}

}  // namespace
}  // namespace kv
