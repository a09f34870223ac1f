// An install over an older one that has been worked with.
#include "platform/base/process.hpp"
#include "tests/support/scratch.hpp"

namespace kv {
namespace {

TEST(install, replaces_all_but_what_is_the_operators) {
  const tscratch stage;
  const tpath installed = stage / "opt/kelvorane", built = built_file("kelvorane");
  const auto install = [&] {
    return run_program(tpath("/bin/sh"),
                       {"-c", R"(DESTDIR="$0" cmake --install "$1" --prefix /opt/kelvorane >/dev/null)",
                        stage.folder().native(), built_file("").native()});
  };
  ASSERT_EQ(install(), 0);
  EXPECT_EQ(bytes_of(installed / "kelvo_copier.ini"), bytes_of(source_file("resources/starter/kelvo_copier.ini")));

  std::vector<std::string> own = {"pos/outros/post_wedm_04.ini"};
  for (const auto& file : std::filesystem::recursive_directory_iterator((installed / "starter").native()))
    if (file.is_regular_file()) own.push_back(file.path().lexically_relative((installed / "starter").native()));
  for (const std::string& name : own) {
    EXPECT_TRUE(file_exists(installed / name)) << name;
    stage.file("opt/kelvorane/" + name, "mine");
  }
  for (const char* name : {"menus/MAIN", "pos/outros/post_mill_24"})
    stage.file(std::string("opt/kelvorane/") + name, "old");
  ASSERT_EQ(install(), 0);
  for (const std::string& name : own) EXPECT_EQ(bytes_of(installed / name), "mine") << name;
  for (const char* name : {"menus/MAIN", "pos/outros/post_mill_24"})
    EXPECT_EQ(bytes_of(installed / name), bytes_of(built / name)) << name;
}

}  // namespace
}  // namespace kv
