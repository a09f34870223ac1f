#include "platform/base/time.hpp"

#include "tests/support/scratch.hpp"

#include <chrono>
#include <ctime>
#include <gtest/gtest.h>
#include <sys/time.h>

namespace kv {
namespace {

TEST(time, files_tell_the_local_time_of_their_last_change) {
  tscratch scratch;
  tpath path = scratch.file("f", "");
  timeval moments[2] = {{1710450303, 0}, {1710450303, 0}};  // 14 March 2024, 21:05:03 UTC
  ASSERT_EQ(utimes(path.native().c_str(), moments), 0);
  tother_program in_brazil([&] {
    setenv("TZ", "BRT3", 1);
    tzset();
    tdate_time time;
    return read_file_time(path, time) == 0 && time == tdate_time{2024, 3, 14, 18, 5, 3} ? 0 : 1;
  });
  EXPECT_EQ(in_brazil.result(), 0);
  tdate_time none;
  EXPECT_EQ(read_file_time(scratch / "none", none), 2);
}

TEST(time, a_pause_lasts_as_long_as_asked) {
  auto start = std::chrono::steady_clock::now();
  wait_ms(30);
  EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(30));
}

}  // namespace
}  // namespace kv
