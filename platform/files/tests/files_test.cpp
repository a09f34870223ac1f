#include "platform/files/files.hpp"

#include "platform/files/links.hpp"
#include "tests/support/scratch.hpp"

#include <csignal>
#include <gtest/gtest.h>
#include <random>
#include <sys/resource.h>
#include <sys/stat.h>

namespace kv {
namespace {

mode_t rights_of(const tpath& path) {
  struct stat status;
  return stat(path.native().c_str(), &status) == 0 ? status.st_mode & 0777 : 0;
}

// Whatever is read, written, sought and cut, in pieces smaller and larger than any buffer, a file is a row of bytes.
TEST(files, behave_like_a_row_of_bytes) {
  tscratch scratch;
  std::mt19937 random(7);
  auto any = [&](int below) { return int(random() % unsigned(below)); };
  tfile file;
  ASSERT_EQ(file.open(scratch / "f", topen::create), 0);
  std::string model;
  std::size_t at = 0;
  for (int step = 0; step < 20000; ++step) {
    std::size_t length = std::size_t(any(50) == 0 ? any(200000) : any(300));
    switch (any(8)) {
      case 0:
      case 1:
      case 2: {
        std::string text(length, char('a' + any(26)));
        ASSERT_EQ(file.write(text), 0);
        if (!text.empty() && model.size() < at + length) model.resize(at + length);
        model.replace(at, length, text);
        at += length;
        break;
      }
      case 3:
      case 4: {
        std::vector<unsigned char> read(length);
        read.resize(file.read_some(read));
        std::string expected = at < model.size() ? model.substr(at, length) : "";
        ASSERT_EQ(std::string(read.begin(), read.end()), expected) << step;
        at += expected.size();
        break;
      }
      case 5:
        at = std::size_t(any(int(model.size()) + 100));
        ASSERT_EQ(file.seek(std::int64_t(at)), 0);
        break;
      case 6:
        if (any(100) != 0) break;
        ASSERT_EQ(file.truncate(), 0);
        model.resize(at);
        break;
      default:
        ASSERT_EQ(file.size(), std::int64_t(model.size())) << step;
        ASSERT_EQ(file.at_end(), at >= model.size());
    }
    ASSERT_EQ(file.position(), std::int64_t(at));
  }
  ASSERT_EQ(file.close(), 0);
  EXPECT_EQ(bytes_of(scratch / "f"), model);
}

TEST(files, lines_end_in_any_way) {
  tscratch scratch;
  std::string long_line(65535, 'x');  // its CR is the last byte of a buffer, its LF the first of the next
  struct {
    std::string bytes;
    std::vector<std::string> lines;
  } cases[] = {
      {"", {}},
      {"a", {"a"}},
      {"a\r\nb\nc\rd", {"a", "b", "c", "d"}},
      {"a\n\n\r\n", {"a", "", ""}},
      {long_line + "\r\nb\r\n", {long_line, "b"}},
  };
  for (const auto& c : cases) {
    tfile file;
    ASSERT_EQ(file.open(scratch.file("f", c.bytes), topen::read), 0);
    std::vector<std::string> lines;
    for (std::string line; file.read_line(line);) lines.push_back(line);
    EXPECT_EQ(lines, c.lines);
    EXPECT_EQ(file.close(), 0);
  }
}

TEST(files, the_first_error_is_kept_until_the_next_opening) {
  tscratch scratch;
  tfile file;
  ASSERT_EQ(file.open(scratch.file("f", "12345"), topen::read_write), 0);
  std::uint32_t record;
  EXPECT_EQ(file.read_record(record), 0);
  EXPECT_EQ(file.read_record(record), 100);
  EXPECT_EQ(file.write("x"), 100);
  EXPECT_EQ(file.close(), 100);
  EXPECT_EQ(bytes_of(scratch / "f"), "12345");
  EXPECT_EQ(file.open(file.path(), topen::read), 0);
  EXPECT_EQ(file.write("x"), 103);
  EXPECT_EQ(file.open(file.path(), topen::create), 0);
  EXPECT_EQ(file.write("1"), 0);
  EXPECT_EQ(file.close(), 0);
  EXPECT_EQ(bytes_of(scratch / "f"), "1");
}

TEST(files, errors_have_their_numbers) {
  tscratch scratch;
  scratch.file("f", "");
  struct {
    std::string name;
    int reading, creating;
  } cases[] = {{"none", 2, 0}, {"nowhere/f", 2, 2}, {"f/f", 3, 3}, {".", 5, 5}, {std::string(300, 'x'), 123, 123}};
  for (const auto& c : cases) {
    tfile file;
    EXPECT_EQ(file.open(scratch / c.name, topen::read), c.reading) << c.name;
    EXPECT_FALSE(file.is_open() && c.reading != 0);
    EXPECT_EQ(file.open(scratch / c.name, topen::create), c.creating) << c.name;
  }
}

// Their readers would wait for another program, or for an end that never comes.
TEST(files, pipes_and_devices_are_none) {
  tscratch scratch;
  const tpath pipe = scratch / "pipe", to_pipe = scratch / "to pipe", to_zero = scratch / "to zero";
  ASSERT_EQ(mkfifo(pipe.native().c_str(), 0666), 0);
  ASSERT_EQ(make_link(to_pipe, tpath("pipe")), 0);
  ASSERT_EQ(make_link(to_zero, tpath("/dev/zero")), 0);
  tfile file;
  for (const tpath& name : {pipe, to_pipe, to_zero, tpath("/dev/zero")})
    for (const topen mode : {topen::read, topen::read_held, topen::read_write})
      EXPECT_EQ(file.open(name, mode), 5) << name.native();
  EXPECT_EQ(file.open(pipe, topen::create), 5);
  EXPECT_EQ(replace_whole_file(to_zero, "new"), 0);
  EXPECT_EQ(bytes_of(to_zero), "new");
  for (const tpath& name : {to_pipe, pipe}) EXPECT_EQ(erase_file(name), 0);
  EXPECT_EQ(list_names(scratch.folder(), "*"), std::vector<std::string>{"to zero"});
}

TEST(files, another_program_keeps_out_while_one_holds_a_file) {
  tscratch scratch;
  tpath path = scratch.file("f", "old");
  tfile mine;
  auto others = [&](auto act) { return tother_program(act).result(); };
  auto opens = [&](topen mode) { return others([&] { return tfile().open(path, mode); }); };

  ASSERT_EQ(mine.open(path, topen::read), 0);
  EXPECT_EQ(opens(topen::read), 0);
  EXPECT_EQ(opens(topen::read_write), 5);
  ASSERT_EQ(mine.open(path, topen::read_write), 0);
  EXPECT_EQ(opens(topen::read), 5);
  EXPECT_EQ(opens(topen::read_held), 0);
  EXPECT_EQ(opens(topen::create), 5);
  EXPECT_EQ(others([&] { return tfile_replacement(path).result(); }), 5);
  EXPECT_EQ(others([&] { return erase_file(path); }), 5);
  EXPECT_EQ(others([&] { return rename_file(path, scratch / "g"); }), 5);
  EXPECT_EQ(others([&] { return copy_file(scratch.file("new", "new"), path); }), 5);
  mine.close();
  EXPECT_EQ(bytes_of(path), "old");
  EXPECT_EQ(others([&] { return erase_file(path); }), 0);
}

// Who waits for a file while it is replaced must not end up with the old one, which has no name any more.
TEST(files, who_waited_gets_the_file_that_has_the_name) {
  tscratch scratch;
  tpath path = scratch.file("f", "old");
  tfile_replacement next(path);
  ASSERT_EQ(next.result(), 0);
  tother_program other([&] {
    tfile file;
    int result = file.open(path, topen::read_write, 10000);
    file.seek(file.size());
    file.write(" and more");
    return result + file.close();
  });
  usleep(50000);
  next.file().write("new");
  ASSERT_EQ(next.commit(), 0);
  next.file().write(" appended");
  ASSERT_EQ(next.file().close(), 0);
  EXPECT_EQ(other.result(), 0);
  EXPECT_EQ(bytes_of(path), "new appended and more");
}

TEST(files, no_change_is_lost_when_programs_change_one_file) {
  tscratch scratch;
  tpath path = scratch / "f";
  auto count = [&] {
    int result = 0;
    for (int i = 0; i < 100; ++i) result |= change_whole_file(path, [](std::string& bytes) { bytes += 'x'; });
    return result;
  };
  tother_program a(count), b(count), c(count);
  EXPECT_EQ(a.result() | b.result() | c.result(), 0);
  EXPECT_EQ(bytes_of(path).size(), 300);
}

TEST(files, a_full_disk_leaves_the_old_file) {
  tscratch scratch;
  tpath path = scratch.file("f", "old");
  auto on_full_disk = [&](auto act) {
    return tother_program([&] {
             signal(SIGXFSZ, SIG_IGN);
             rlimit limit{100000, 100000};
             setrlimit(RLIMIT_FSIZE, &limit);
             return act();
           })
        .result();
  };
  std::string large(150000, 'x');
  EXPECT_EQ(on_full_disk([&] { return replace_whole_file(path, large); }), 101);
  EXPECT_EQ(bytes_of(path), "old");
  // The last bytes are written only when the file is closed.
  EXPECT_EQ(on_full_disk([&] {
              tfile file;
              if (file.open(scratch / "g", topen::create) != 0) return 1;
              for (int i = 0; i < 101; ++i)
                if (file.write(std::string_view(large).substr(0, 1000)) != 0) return 2;
              return file.close();
            }),
            101);
  EXPECT_EQ(list_names(scratch.folder(), ".*"), std::vector<std::string>{});
}

TEST(files, without_rights_the_old_file_stays) {
  tscratch scratch;
  ASSERT_EQ(make_folder(scratch / "closed"), 0);
  ASSERT_EQ(make_folder(scratch / "open"), 0);
  tpath in_closed = scratch.file("closed/f", "old"), read_only = scratch.file("open/f", "old");
  chmod(in_closed.native().c_str(), 0666);
  chmod((scratch / "closed").native().c_str(), 0555);
  chmod(read_only.native().c_str(), 0444);
  chmod((scratch / "open").native().c_str(), 0777);
  auto without_rights = [&](auto act) {
    return tother_program([&] { return seteuid(65534) == 0 || getuid() != 0 ? act() : 255; }).result();
  };
  EXPECT_EQ(without_rights([&] { return replace_whole_file(in_closed, "new"); }), 5);
  EXPECT_EQ(without_rights([&] { return replace_whole_file(scratch / "closed/g", "new"); }), 5);
  EXPECT_EQ(without_rights([&] { return erase_file(in_closed); }), 5);
  EXPECT_EQ(without_rights([&] { return make_folder(scratch / "closed/a/b"); }), 5);
  EXPECT_EQ(without_rights([&] { return replace_whole_file(read_only, "new"); }), 5);
  EXPECT_EQ(bytes_of(in_closed) + bytes_of(read_only), "oldold");
  chmod((scratch / "closed").native().c_str(), 0755);
}

// Two accounts may share a folder where neither can write the other's files.
TEST(files, of_another_account_make_room_where_their_folder_lets_them) {
  const std::pair<const char*, std::function<int(const tpath&)>> acts[] = {
      {"erase", [](const tpath& file) { return erase_file(file, tright::folder); }},
      {"rename", [](const tpath& file) { return rename_file(file, file.with_extension(".c0~"), tright::folder); }},
      {"change", [](const tpath& file) { return change_whole_file(file, tright::folder, [](auto& b) { b += "er"; }); }},
      {"create", [](const tpath& path) {
         tfile file;
         file.open(path, topen::create);
         file.write("newer");
         return file.close();
       }}};
  struct {
    mode_t folder, file;
    int result;
  } cases[] = {{0777, 0644, 0}, {0777, 0444, 5}, {01777, 0644, 5}, {0755, 0644, 5}};
  if (geteuid() != 0) GTEST_SKIP() << "needs a second account";
  for (const auto& [what, act] : acts) {
    for (const auto& c : cases) {
      SCOPED_TRACE(testing::Message() << what << std::oct << " " << c.folder << " " << c.file);
      tscratch scratch;
      const tpath file = scratch.file("part.000.cnc", "old");
      chmod(file.native().c_str(), c.file);
      chmod(scratch.folder().native().c_str(), c.folder);
      EXPECT_EQ(tother_program([&] { return seteuid(65534) == 0 ? act(file) : 255; }).result(), c.result);
      EXPECT_EQ(file_exists(file) && bytes_of(file) == "old", c.result != 0);
      EXPECT_EQ(list_names(scratch.folder(), ".*"), std::vector<std::string>{});
    }
  }
  tscratch scratch;
  const tpath file = scratch.file("part.kvr", "old");
  chmod(scratch.folder().native().c_str(), 0777);
  EXPECT_EQ(tother_program([&] { return seteuid(65534) == 0 ? erase_file(file) : 255; }).result(), 5);
  tfile held;
  ASSERT_EQ(held.open(file, topen::read), 0);
  EXPECT_EQ(tother_program([&] { return seteuid(65534) == 0 ? acts[0].second(file) : 255; }).result(), 5);
}

TEST(files, a_replacement_takes_over_links_and_permissions) {
  tscratch scratch;
  tpath path = scratch.file("f", "old"), link = scratch / "link";
  chmod(path.native().c_str(), 0640);
  std::filesystem::create_symlink("f", link.native());
  {
    tfile_replacement dropped(link, tlinks::followed);
    EXPECT_EQ(dropped.file().write("dropped"), 0);
  }
  EXPECT_EQ(bytes_of(path), "old");
  EXPECT_EQ(replace_whole_file(link, "new", tlinks::followed), 0);
  EXPECT_EQ(bytes_of(path), "new");
  EXPECT_TRUE(is_link(link));
  EXPECT_EQ(rights_of(path), 0640u);
}

// A drawing from outside may lie beside links that lead anywhere.
TEST(files, a_link_is_replaced_itself) {
  const std::function<int(const tpath&)> writers[] = {
      [](const tpath& name) { return replace_whole_file(name, "old and new"); },
      [](const tpath& name) { return change_whole_file(name, [](auto& bytes) { bytes = "old and new"; }); },
      [](const tpath& name) {
        tfile file;
        file.open(name, topen::create);
        file.write("old and new");
        return file.close();
      },
      [](const tpath& name) { return erase_file(name) + replace_whole_file(name, "old and new"); }};
  for (const auto& write : writers) {
    tscratch scratch;
    const tpath profile = scratch.file("profile", "old"), second_name = scratch / "hard";
    ASSERT_EQ(make_link(scratch / "soft", tpath("profile")) + make_link(scratch / "astray", tpath("missing")), 0);
    std::filesystem::create_hard_link(profile.native(), second_name.native());
    for (const char* name : {"soft", "astray", "hard"}) {
      EXPECT_EQ(write(scratch / name), 0) << name;
      EXPECT_EQ(bytes_of(scratch / name), "old and new") << name;
    }
    EXPECT_EQ(bytes_of(profile), "old");
    EXPECT_FALSE(file_exists(scratch / "missing"));
  }
}

TEST(files, a_copy_is_for_those_who_may_read_the_original) {
  tscratch scratch;
  const tpath original = scratch.file("original", "secret"), copy = scratch.file("copy", "older");
  chmod(original.native().c_str(), 0400);
  tfile source;
  ASSERT_EQ(source.open(original, topen::read), 0);
  for (int time = 0; time < 2; ++time) EXPECT_EQ(tfile_replacement(copy, source).commit(), 0);
  EXPECT_EQ(rights_of(copy), 0600u);
}

TEST(files, a_new_file_does_not_replace_one_that_appeared_meanwhile) {
  tscratch scratch;
  tfile_replacement mine(scratch / "f");
  mine.file().write("mine");
  scratch.file("f", "theirs");
  EXPECT_EQ(mine.commit(), 80);
  EXPECT_EQ(bytes_of(scratch / "f"), "theirs");
}

TEST(files, are_renamed_and_copied) {
  tscratch scratch;
  tpath a = scratch.file("a", "program"), b = scratch.file("b", "b");
  chmod(a.native().c_str(), 0755);
  EXPECT_EQ(rename_file(a, b), 80);
  EXPECT_EQ(copy_file(a, a), 5);
  EXPECT_EQ(copy_file(a, b), 0);
  EXPECT_EQ(access(b.native().c_str(), X_OK), 0);
  EXPECT_EQ(rename_file(a, scratch / "c"), 0);
  EXPECT_EQ(copy_file(a, b), 2);
  EXPECT_EQ(bytes_of(b) + bytes_of(scratch / "c"), "programprogram");
  EXPECT_EQ(make_folder(scratch / "x/y/z"), 0);
  EXPECT_EQ(make_folder(scratch / "x/y/z"), 0);
  EXPECT_EQ(make_folder(b), 80);
}

TEST(unfinished_files, of_a_killed_program_go_at_the_next_save_and_those_of_a_living_one_stay) {
  tscratch folder;
  tother_program killed([&] {
    tfile_replacement next(folder / "a.kvr");
    _exit(next.result());
    return 1;
  });
  ASSERT_EQ(killed.result(), 0);
  const auto files = [&] { return std::distance(std::filesystem::directory_iterator(folder.folder().native()), {}); };
  EXPECT_EQ(files(), 1);
  tfile_replacement living(folder / "b.kvr");
  EXPECT_EQ(replace_whole_file(folder / "a.kvr", "whole"), 0);
  EXPECT_EQ(living.commit(), 0);
  EXPECT_EQ(files(), 2);
}

TEST(unfinished_files, of_a_computer_whose_name_ends_like_ours_stay) {
  tscratch folder;
  tother_program killed([&] {
    _exit(tfile_replacement(folder / "a.kvr").result());
    return 1;
  });
  ASSERT_EQ(killed.result(), 0);
  const tpath ours(std::filesystem::directory_iterator(folder.folder().native())->path().native());
  std::string name = ours.name();
  name.insert(name.find('-', name.find('-', name.find('-') + 1) + 1), "-shop");
  ASSERT_EQ(rename_file(ours, folder / name), 0);
  EXPECT_EQ(replace_whole_file(folder / "b.kvr", "whole"), 0);
  EXPECT_TRUE(file_exists(folder / name));
}

}  // namespace
}  // namespace kv
