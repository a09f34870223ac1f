#include "tests/support/drive.hpp"

namespace kv {
namespace {

struct work_folders : testing::Test {
  // A folder with a drawing and all that is made from it.
  std::string filled(const std::string& name) const {
    make_folder(program.folder() / name);
    for (const char* file : {"a.kvr", "a.ind", "a.aut", "a.kv~", "a.000.seq", "a.000.CNC", "a.000.cn~", "a.000.rel",
                             "a.000.c0~", "a.000.s9~", "a.txt"})
      program.folder().file(name + "/" + file, "");
    return path(name);
  }
  std::string path(const std::string& name) const { return (program.folder() / name).native(); }
  std::size_t files_in(const std::string& name) const { return list_names(program.folder() / name, "*").size(); }
  tdrive program;
};

TEST_F(work_folders, are_cleaned_one_or_all) {
  const std::vector<std::string> settings{"Ambiente/trabalho=" + filled("Now"), "Ambiente/trabalho1=" + path("gone"),
                                          "Ambiente/trabalho7=" + filled("other")};
  EXPECT_TRUE(program.run(steps("command 108;focused;press 2"), settings).ends_with("focused 2\n"));
  EXPECT_EQ(files_in("Now") + files_in("other"), 22u);
  EXPECT_TRUE(program.run(steps("command 108;press 6")).ends_with("\nerror 1002 \"./gone/\"\n"));
  EXPECT_EQ(files_in("Now"), 11u);
  EXPECT_EQ(list_names(program.folder() / "other", "*"), (std::vector<std::string>{"a.kvr", "a.txt"}));
  program.run(steps("command 108;press 7"));
  EXPECT_EQ(files_in("Now"), 2u);
}

TEST_F(work_folders, without_a_current_one_nothing_is_cleaned) {
  program.folder().file("a.cnc", "");
  program.run(steps("command 108;press 7;command 108;press 6"));
  EXPECT_EQ(files_in("."), 1u);
}

TEST_F(work_folders, are_added_once_with_their_letter_case_and_removed) {
  const std::string add = "set 100=" + filled("Jobs") + ";press 110;";
  EXPECT_EQ(program.run(steps("command 113;read 100;" + add + add + "entries 100;press 1"),
                        {"Ambiente/trabalho=" + filled("first")}),
            steps("dialog WORKDIR;read 100 1 \"./first\";entry 1 \"./first\";entry 2 \"./Jobs/\""));
  EXPECT_EQ(program.run(steps("command 113;read 100;press 111;entries 100;press 1")),
            steps("dialog WORKDIR;read 100 2 \"./Jobs/\";entry 1 \"./first/\" selected"));
  EXPECT_EQ(program.run(steps("command 113;entries 100;answer WORKDIR 100=" + path("gone"))),
            steps("dialog WORKDIR;entry 1 \"./first/\" selected;error 2"));
}

TEST_F(work_folders, may_be_more_than_200) {
  std::string script = "command 113;";
  for (int k = 1; k <= 203; ++k) script += "set 100=/jobs/" + std::to_string(k) + ";press 110;";
  program.run(steps(script + "answer WORKDIR 100=\"\""));
  EXPECT_EQ(program.run(steps("command 113;set 100=203;read 100;press 2")),
            steps("dialog WORKDIR;read 100 203 \"/jobs/203/\""));
}

}  // namespace
}  // namespace kv
