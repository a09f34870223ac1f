#include "platform/base/process.hpp"

#include "tests/support/scratch.hpp"

#include <cerrno>
#include <chrono>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace kv {
namespace {

// What another program writes within a minute.
std::string awaited_bytes(const tpath& file) {
  for (int i = 0; i < 6000 && !file_exists(file); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
  return bytes_of(file);
}

TEST(process, arguments_arrive_as_they_are) {
  tscratch place;
  tpath program = place.file("a program", "#!/bin/sh\nprintf '%s|' $$ \"$@\" > \"$1.part\"\nmv \"$1.part\" \"$1\"\n");
  std::filesystem::permissions(program.native(), std::filesystem::perms::owner_all);
  std::string out = (place / "out").native();
  auto number = start_program(program, {out, "", "a b", "$(id); \"x\" 'y' *",
                                        "Pe\xC3\xA7"
                                        "a"});
  ASSERT_TRUE(number);
  EXPECT_EQ(awaited_bytes(tpath(out)), std::to_string(*number) + "|" + out +
                                           "||a b|$(id); \"x\" 'y' *|Pe\xC3\xA7"
                                           "a|");
}

TEST(process, what_cannot_be_started_is_told) {
  tscratch place;
  EXPECT_FALSE(start_program(place / "missing"));
  EXPECT_FALSE(start_program(place.file("data", "data")));
}

TEST(process, a_program_that_ends_leaves_nothing_to_wait_for) {
  ASSERT_TRUE(start_program(tpath("/bin/true")));
  std::this_thread::sleep_for(std::chrono::milliseconds(50));
  EXPECT_EQ(waitpid(-1, nullptr, WNOHANG), -1);
  EXPECT_EQ(errno, ECHILD);
}

TEST(named_lock, lasts_to_the_end_of_its_program) {
  int ready[2], leave[2];
  ASSERT_EQ(pipe(ready) | pipe(leave), 0);
  EXPECT_FALSE(lock_exists("Kelvorane"));
  tother_program holder([&] {
    bool first = hold_lock("Kelvorane") && lock_exists("Kelvorane") && !hold_lock("Kelvorane");
    start_program(tpath("/bin/sleep"), {"0.5"});  // which doesn't inherit the lock
    char byte = first;
    return write(ready[1], &byte, 1) == 1 && read(leave[0], &byte, 1) == 1 ? 0 : 1;
  });
  char first = 0;
  ASSERT_EQ(read(ready[0], &first, 1), 1);
  EXPECT_TRUE(first);
  EXPECT_TRUE(lock_exists("Kelvorane"));
  EXPECT_FALSE(hold_lock("Kelvorane"));
  EXPECT_FALSE(lock_exists("another"));
  ASSERT_EQ(write(leave[1], &first, 1), 1);
  EXPECT_EQ(holder.result(), 0);
  EXPECT_FALSE(lock_exists("Kelvorane"));
  EXPECT_TRUE(tother_program([] { return hold_lock("Kelvorane") ? 0 : 1; }).result() == 0);
}

}  // namespace
}  // namespace kv
