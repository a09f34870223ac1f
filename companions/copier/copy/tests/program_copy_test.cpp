#include "companions/copier/copy/program_copy.hpp"

#include "tests/support/scratch.hpp"

#include <csignal>
#include <map>
#include <sys/resource.h>

namespace kv {
namespace {

using tfiles = std::map<std::string, std::string>;

class program_copy : public testing::Test {
 protected:
  int copy(const std::string& code, const std::string& name, std::string_view program) {
    const tcopier_machine machine{"", code};
    tpath target;
    if (const int failed = copy_target(machine, to.folder(), machine.output_name(name), target)) return failed;
    return copy_program(machine, from.file("P1.000.cnc", program), target, [](std::int64_t) {});
  }

  // And takes them away.
  tfiles copied() {
    tfiles files;
    for (const std::string& name : list_names(to.folder(), "*")) {
      files[name] = bytes_of(to / name);
      erase_file(to / name);
    }
    return files;
  }

  static std::string sections(int count) {
    std::string program = "@SCRIPT\n";
    for (int section = 0; section < count; ++section) program += "@ISO\nN" + std::to_string(section) + "\n";
    return program;
  }

  tscratch from, to;
};

TEST_F(program_copy, names_and_ends_the_file_as_the_machine_wants_it) {
  const std::string long_line(300, 'X'), program = "N1\xFE\n\n@ISO\r\n" + long_line;
  const std::string lines = "N1\r\n\r\n@ISO\r\n" + long_line + "\r\n";
  for (const auto& [code, name, end] : {std::tuple{"", "P1.000.cnc", ""},
                                        {"nc", "P1.000.nc", ""},
                                        {"#0", "p1.000", ""},
                                        {"geo", "P1.000.geo", "\x1A"}}) {
    EXPECT_EQ(copy(code, "P1.000.cnc", program), 0);
    EXPECT_EQ(copied(), (tfiles{{name, lines + end}}));
  }
}

TEST_F(program_copy, splits_a_script_from_the_sections_that_it_calls) {
  EXPECT_EQ(copy("SBL", "P1.000.cnc",
                 "G90\n@SCRIPT\n\nJOB ?????????.???????\nCALL ########.###\nCALL ########.### ########.###\n"
                 "@ISO\nN1\n@ISO\nN2 ########.###\n"),
            0);
  const std::string folder = to.folder().text() + "/";
  EXPECT_EQ(copied(), (tfiles{{"P1.SBL", "G90\r\nJOB ?P1????\r\nCALL P10.iso\r\nCALL P11.iso ########.###\r\n"},
                              {"P1.sbr", ".LONGNAME P1.sbl;\r\nAGIE.USING_P10.iso IMPORT " + folder +
                                             "P10.iso;\r\nAGIE.USING_P11.iso IMPORT " + folder + "P11.iso;\r\n"},
                              {"P10.iso", "N1\r\n"},
                              {"P11.iso", "N2 ########.###\r\n"}}));
  EXPECT_EQ(copy("sbl", "ABCDEF", sections(37)), 0);
  tfiles files = copied();
  EXPECT_EQ(files["ABCDEFA.iso"] + files["ABCDEFZ.iso"] + files["ABCDEF10.iso"], "N10\r\nN35\r\nN36\r\n");
}

TEST_F(program_copy, leaves_nothing_behind_after_an_error) {
  EXPECT_EQ(copy("sbl", "ABCDEFGH", "N1"), 464);
  EXPECT_EQ(copy("sbl", "ABCDEFG", sections(37)), 464);
  EXPECT_EQ(copy("sbl", "P1", "N1\n@ISO\nN2"), 103);
  EXPECT_EQ(copy("nc", "", "N1"), 256);
  EXPECT_EQ(copy_program({}, from / "none", to / "P1", {}), 354);
  to.file("P1.sbl", "old");
  tfile held;
  held.open(to.file("P11.iso", "in use"), topen::read);
  EXPECT_EQ(copy("sbl", "P1", sections(3)), 5);
  held.close();
  const tpath source = from.file("long", sections(2) + std::string(5000, 'X'));
  tother_program with_little_room([&] {
    const rlimit little{1000, 1000};
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &little);
    return copy_program({"", "sbl"}, source, to / "P1.sbl", [](std::int64_t) {});
  });
  EXPECT_EQ(with_little_room.result(), 101);
  EXPECT_EQ(copy_program({}, to / "P1.sbl", to / "./P1.sbl", [](std::int64_t) {}), 32);
  EXPECT_EQ(copied(), (tfiles{{"P1.sbl", "old"}, {"P11.iso", "in use"}}));
}

TEST(copier_machines, are_read_up_to_the_first_gap) {
  const auto machines = read_copier_machines(tini("[kelvo_copier]\nmaq1=Machine A,ncxx\nmaq2=Machine B\nmaq4=D,d\n"));
  ASSERT_EQ(machines.size(), 2u);
  EXPECT_EQ(machines[0].name + "|" + machines[0].code + "|" + machines[1].code, "Machine A|ncx|");
}

}  // namespace
}  // namespace kv
