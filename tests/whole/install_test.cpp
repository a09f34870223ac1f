// An install over an older one that has been worked with.
#include "platform/base/process.hpp"
#include "platform/files/links.hpp"
#include "tests/support/scratch.hpp"

namespace kv {
namespace {

bool in_the_shell(const std::string& command, const std::vector<std::string>& words) {
  std::vector<std::string> arguments{"-c", command};
  arguments.insert(arguments.end(), words.begin(), words.end());
  return run_program(tpath("/bin/sh"), arguments) == 0;
}

TEST(install, replaces_all_but_what_is_the_operators) {
  const tscratch stage;
  const std::string folder = "Área de trabalho/kelvorane";
  const tpath installed = stage / folder, built = built_file("kelvorane");
  const auto install = [&] {
    return in_the_shell(R"(DESTDIR="$0" cmake --install "$1" --prefix "/$2" >/dev/null)",
                        {stage.folder().native(), built_file("").native(), folder});
  };
  ASSERT_TRUE(install());
  EXPECT_NE(bytes_of(installed / "share/applications/kelvorane.desktop").find("\"/" + folder + "/kelvo_open\""),
            std::string::npos);

  std::vector<std::string> own;
  for (const auto& file : std::filesystem::recursive_directory_iterator((installed / "starter").native()))
    if (file.is_regular_file()) own.push_back(file.path().lexically_relative((installed / "starter").native()));
  for (const std::string& name : own) {
    EXPECT_EQ(bytes_of(installed / name), bytes_of(built / name)) << name;
    stage.file(folder + "/" + name, "mine");
  }
  for (const char* name : {"menus/MAIN", "pos/outros/post_mill_24"}) stage.file(folder + "/" + name, "old");
  ASSERT_TRUE(install());
  for (const std::string& name : own) EXPECT_EQ(bytes_of(installed / name), "mine") << name;
  for (const char* name : {"menus/MAIN", "pos/outros/post_mill_24"})
    EXPECT_EQ(bytes_of(installed / name), bytes_of(built / name)) << name;
}

TEST(install, brings_along_what_the_operator_has_entered_and_replaces_nothing_of_his) {
  const struct {
    const char *name, *example, *entered, *installed;
    std::string expected;
  } cases[]{{"bib/tecno.ero", "example", "entered", "", "entered"},
            {"bib/roscas.ini", "example", "entered", "mine", "mine"},
            {"kelvo_copier.ini", "example", "entered", "", "entered"},
            {"pos/post_lathe_13.ini", "", "entered", "", "entered"},
            {"pos/outros/post_wedm_04.ini", "example", "", "", "example"},
            {"pos/outros/post_wedm_19.ini", "example", "", "mine", "mine"},
            {"samples/plate.kvr", "", "entered", "", ""}};
  const tscratch stage;
  const tpath built = stage / "built here", to = stage / "installed there";
  const auto put = [](const tpath& file, std::string_view bytes) {
    if (bytes.empty()) return;
    make_folder(file.folder());
    EXPECT_EQ(replace_whole_file(file, bytes), 0);
  };
  for (const auto& [name, example, entered, installed, expected] : cases)
    put(built / "starter" / name, example), put(built / name, entered), put(to / name, installed);
  ASSERT_EQ(make_link(built / "pos/post_mill_24", tpath("post_lathe_13.ini")), 0);
  const tpath on_a_server("/not mounted now/shared by all");
  const std::vector<std::string> shared{"bib/material.fre", "pos/post_lathe_04.ini"};
  for (const std::string& name : shared) {
    put(built / "starter" / name, "example");
    ASSERT_EQ(make_link(built / name, on_a_server), 0);
  }

  for (const tpath& folder : {to, built})  // an install, and a build
    ASSERT_TRUE(in_the_shell(R"(cmake -DFROM="$0" -DTO="$1" -P "$2")",
                             {built.native(), folder.native(), source_file("cmake/copy_missing.cmake").native()}));
  for (const auto& [name, example, entered, installed, expected] : cases)
    EXPECT_EQ(file_exists(to / name) ? bytes_of(to / name) : "", expected) << name;
  EXPECT_FALSE(file_exists(to / "pos/post_mill_24")) << "the machines are chosen anew";
  for (const std::string& name : shared)
    for (const tpath& folder : {built, to})
      EXPECT_EQ(std::filesystem::read_symlink((folder / name).native()), on_a_server.native()) << name;
}

}  // namespace
}  // namespace kv
