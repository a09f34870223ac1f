// The operator's own files of the machine with T codes and three marks.
#include "platform/files/files.hpp"
#include "post/tests/support/post_program.hpp"

#include <random>

namespace kv {
namespace {

class technology_files : public testing::Test {
 protected:
  void write(std::string_view name, std::string_view text) { ASSERT_EQ(replace_whole_file(folder / name, text), 0); }
  tpost_result run(tcontrol_values controls, std::string_view records) {
    tpost_test test{.machine = "post_wedm_04", .controls = std::move(controls), .ini = folder / "post_wedm_04.ini"};
    tpost_result result = test.run(std::string("sequence text=x machine=wire\n").append(records));
    result.program = readable(result.program);
    return result;
  }
  tpost_result copy(std::string_view name) {
    return run({{133, "1"}}, std::string("pass technology_name=").append(name).append("\nline to=5,0\nend"));
  }

  tscratch folder;
};

TEST_F(technology_files, are_numbered_one_behind_the_other) {
  write("steel", "( fine )\r\n\"C001=1;\"\r\nC002=2\r\nC999=0.000\r\nqaic (1)\r\n\r\nC003=3\r\n");
  write("BRASS", "C001=4\nH010=5\nC999=0.000\nC999=0.5\n");
  tpost_result result = run({{133, "1"}}, R"(pass technology_name=Steel technology=1
line to=5,0 technology=1
pass number=2 technology_name=brass technology=1
line from=5,0 to=6,0 side=left register=1 technology=1
line from=6,0 to=7,0 side=left register=1 technology=1
line from=7,0 to=8,0 technology=1
end)");
  EXPECT_EQ(result.error, 0);
  EXPECT_TRUE(result.program.starts_with("C001=1\nC002=2\nC999=0.000\nC003=4\nH012=5\nC999=0.5\nQAIC(1)\n( TEST )"))
      << result.program;
  EXPECT_NE(result.program.find("C003\nT86\nG41\nX6. H003\n"), std::string::npos) << result.program;
}

TEST_F(technology_files, of_the_last_main_cut_hold_on_a_way_to_a_later_pass) {
  write("steel", "C001=1\nC002=2\n");
  write("brass", "C001=4\n");
  const std::string program = run({{133, "1"}}, R"(pass technology_name=steel technology=1
line to=5,0 technology=1
end
pass technology_name=brass technology=1
line from=5,0 to=6,0 technology=1
end
cut_links
pass number=2 technology_name=steel technology=2
line from=9,0 to=12,0 technology=2
end)")
                                  .program;
  EXPECT_NE(program.find("C003\nT84\nX6.\nT85\nT84\nX9. Y0.\nT85\n\nC002\nT86\n"), std::string::npos) << program;
}

TEST_F(technology_files, are_refused_when_wrong_or_elsewhere) {
  write("letters", "CXY=1\n");
  write("high", "H256=1\n");
  ASSERT_EQ(make_folder(folder / "a"), 0);
  write("a/b", "secret\n");
  for (auto [name, error] :
       {std::pair{"letters", 256}, {"high", 325}, {"missing", 373}, {"a/b", 373}, {"a", 373}, {"..", 373}}) {
    tpost_result result = copy(name);
    EXPECT_EQ(result.error, error) << name;
    EXPECT_EQ(result.program, "") << name;
  }
  EXPECT_EQ(copy("missing").operation, "MISSING");
}

TEST_F(technology_files, of_noise_end_in_a_program_or_a_number) {
  constexpr std::string_view letters = "CCHH0019999=-.()\";QAIC \r\n\n\xE7";
  std::mt19937 random(7);
  for (int i = 0; i < 100; ++i) {
    std::string text(random() % 40, ' ');
    for (char& c : text) c = letters[random() % letters.size()];
    write("noise", text);
    int error = copy("noise").error;
    EXPECT_TRUE(error == 0 || error == 256 || error == 325) << text;
  }
}

TEST_F(technology_files, tell_the_wire_and_the_liquid) {
  write("post_wedm_04.ini", "[wtws]\n5=120,8\n6=12,x,1\n7=256\n");
  auto passes = [&](std::string_view second, std::string_view more = {}) {
    return run({{120, "1"}, {122, "1"}, {127, "1"}},
               std::string("pass technology=5012\nline to=5,0 technology=5013\npass number=2 technology=")
                   .append(second)
                   .append("\nline from=5,0 to=0,0 lead=yes\nend\n")
                   .append(more));
  };
  std::string program = passes("6014").program;
  EXPECT_NE(program.find("C012\nWT120 WS8\nT94\nT84\nC013\nG40\n"), std::string::npos) << program;
  EXPECT_NE(program.find("C014\nWT12 WS0\nT97\nT83\nG4 X180.\nT88\nT86\n"), std::string::npos) << program;
  EXPECT_TRUE(program.ends_with("T87\nT97\nT83\nM2\n")) << program;
  const std::string way = passes("6014", "cut_links\nposition at=9,0\n").program;
  EXPECT_NE(way.find("T87\nC012\nWT120 WS8\nT97\nT83\nG4 X180.\nT94\nT84\nX9. Y0.\n"), std::string::npos) << way;
  EXPECT_EQ(passes("7000").error, 256);
  EXPECT_EQ(passes("8000").error, 387);
}

}  // namespace
}  // namespace kv
