#include "common/sequences/kept_files.hpp"

#include "common/sequences/sequence_files.hpp"
#include "platform/base/faults.hpp"
#include "tests/support/scratch.hpp"

#include <gtest/gtest.h>
#include <map>

namespace kv {
namespace {

struct kept_files : testing::Test {
  std::map<std::string, std::string> all() const {
    std::map<std::string, std::string> files;
    for (const std::string& name : list_names(scratch.folder(), "*")) files[name] = bytes_of(scratch / name);
    return files;
  }

  tscratch scratch;
  const tpath document = scratch / "part1.kvr";
};

TEST_F(kept_files, come_back_whatever_has_taken_their_place) {
  for (const char* name : {"part1.ind", "part1.000.seq", "part1.000.cnc", "part1.000.rel", "part1.001.cnc",
                           "part1.002.cn~", "part10.000.seq"})
    scratch.file(name, name);
  const auto saved = all();
  for (const int number : {1, 2, 255})
    for (const char* change : {"first", "second", "third"}) {
      EXPECT_EQ(keep_files(document, number), 0);
      scratch.file(seq_file_name(document, number).name(), change);
      scratch.file(cnc_file_name(document, number).name(), change);
    }
  EXPECT_EQ(restore_saved_files(document), 0);
  EXPECT_EQ(all(), saved);
}

TEST_F(kept_files, leave_a_sequence_whole_that_another_program_holds) {
  for (const char* name : {"part1.000.seq", "part1.000.cnc", "part1.000.rel"}) scratch.file(name, name);
  for (const char* held : {"part1.000.seq", "part1.000.cnc", "part1.000.rel"}) {
    tfile reader;
    ASSERT_EQ(reader.open(scratch / held, topen::read), 0);
    EXPECT_EQ(keep_files(document, 1), fault::access_denied);
    EXPECT_EQ(list_names(scratch.folder(), "part1.000.*"),
              (std::vector<std::string>{"part1.000.cnc", "part1.000.rel", "part1.000.seq"}));
  }
}

}  // namespace
}  // namespace kv
