// A wire-EDM machine without a rotary axis cuts what comes behind a turn where it cut before. Its operator must hear of
// it.
#include "post/tests/support/post_program.hpp"

#include <algorithm>
#include <initializer_list>

namespace kv {
namespace {

TEST(wire_machines, tell_of_a_turn_that_they_do_not_make) {
  // The first refuses a turn, the others have a rotary axis.
  const std::initializer_list<std::string_view> need_none = {"post_wedm_01", "post_wedm_04", "post_wedm_05",
                                                             "post_wedm_07", "post_wedm_20"};
  auto job = [](const std::string& turn) {
    const std::string slot =
        "heights height=0 second=20 effective=20\npass side=left register=1 offset=0.1 feed=4 technology=1\n"
        "line to=9,0 technology=1\nline from=9,0 to=20,0 side=left register=1 offset=0.1 technology=1\n"
        "line from=20,0 to=30,0 technology=1\n"
        "end\n";
    return "sequence machine=wire\noperation text=One\n" + slot + turn + "operation text=Two\n" + slot;
  };
  for (const tpost_machine* machine : post_machines()) {
    const std::string_view name = machine->description.name;
    if (!name.starts_with("post_wedm_")) continue;
    const tpost_test post{.machine = name};
    const tpost_result turned = post.run(job("turn angle=90\n"));
    if (std::ranges::count(need_none, name) > 0) {
      EXPECT_TRUE(turned.warnings.empty()) << name;
      continue;
    }
    EXPECT_EQ(turned.error, 0) << name;
    EXPECT_EQ(turned.warnings, (std::map<int, std::string>{{379, "Two"}})) << name;
    EXPECT_TRUE(post.run(job("turn angle=0\n")).warnings.empty()) << name;
  }
}

}  // namespace
}  // namespace kv
