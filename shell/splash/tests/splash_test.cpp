#include "shell/splash/splash.hpp"

#include "platform/base/program.hpp"
#include "platform/gui/pictures.hpp"
#include "platform/gui/remote.hpp"
#include "tests/support/gui.hpp"

#include <set>

namespace kv {
namespace {

TEST(splash, closes_three_seconds_after_its_last_picture) {
  test_application();
  hold_timers();
  tsplash splash;
  EXPECT_TRUE(splash.shown());
  std::chrono::milliseconds left(3001);
  while (const auto work = advance_to_next_timer(left)) {
    EXPECT_EQ(left.count(), 1);
    work();
  }
  EXPECT_FALSE(splash.shown());
}

TEST(pictures, can_all_be_read_and_differ) {
  test_application();
  std::set<std::vector<std::uint32_t>> seen;
  for (const std::string& file : list_program_files("pictures", "*.svg")) {
    const auto picture = vector_picture(tpath(file).stem());
    ASSERT_TRUE(picture) << file;
    EXPECT_TRUE(seen.insert(picture->pixels).second) << file;
  }
  EXPECT_GE(seen.size(), 99u);
}

}  // namespace
}  // namespace kv
