#include "common/help/pages.hpp"
#include "post/engine/machine.hpp"

#include <gtest/gtest.h>
#include <set>

namespace kv {
namespace {

TEST(machines, have_a_help_page_and_a_name_of_their_own) {
  for (const tidioma language : {portugues, ingles, espanhol, frances}) {
    const thelp_pages help(language);
    std::set<std::string> names;
    for (const tpost_machine* machine : post_machines()) {
      const auto page = help.follow("", help_link(10000 + machine->description.help_number));
      EXPECT_TRUE(page && page->address.starts_with("machines/")) << machine->description.name;
      EXPECT_TRUE(names.insert(machine->name(language)).second) << machine->name(language);
    }
  }
}

}  // namespace
}  // namespace kv
