#include "platform/files/known_content.hpp"

#include "tests/support/scratch.hpp"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

namespace kv {
namespace {

TEST(known_content, is_told_by_the_bytes_alone) {
  tscratch scratch;
  std::string bytes(200000, 'x');  // longer than what is read at once
  const tpath path = scratch.file("f", bytes);
  tfile file;
  ASSERT_EQ(file.open(path, topen::read_write), 0);
  tknown_content loaded, written;
  loaded.remember(file);
  written.remember(bytes);
  const auto replaced = [&] { return std::pair(loaded.was_replaced_in(path), written.was_replaced_in(path)); };
  const std::pair neither(false, false), both(true, true);
  EXPECT_EQ(replaced(), neither);

  // As a copy or a sync client does: with another inode and time, or in place with the old time.
  ASSERT_EQ(copy_file(scratch.file("copy", bytes), scratch / "g") + erase_file(scratch / "copy"), 0);
  std::filesystem::rename((scratch / "g").native(), path.native());
  EXPECT_EQ(replaced(), neither);
  struct stat before;
  ASSERT_EQ(stat(path.native().c_str(), &before), 0);
  for (const std::size_t place : {std::size_t{0}, bytes.size() - 1}) {
    std::string changed = bytes;
    changed[place] = 'y';
    scratch.file("f", changed);
    const timespec times[] = {before.st_atim, before.st_mtim};
    ASSERT_EQ(utimensat(AT_FDCWD, path.native().c_str(), times, 0), 0);
    EXPECT_EQ(replaced(), both) << place;
    EXPECT_EQ(replaced(), both) << "asked again";
  }
  scratch.file("f", bytes);
  EXPECT_EQ(replaced(), neither);
  scratch.file("f", "");
  EXPECT_EQ(replaced(), both);
  ASSERT_EQ(erase_file(path), 0);
  EXPECT_EQ(replaced(), neither);
}

}  // namespace
}  // namespace kv
