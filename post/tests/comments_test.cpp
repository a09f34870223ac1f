// For some controls "%" ends the program, wherever it stands: so no text of a sequence brings one.
#include "post/tests/support/post_program.hpp"

namespace kv {
namespace {

// The job with a per cent sign in the names of its operations and tools, and in its comment.
std::string with_signs(std::string job) {
  for (const std::string_view field : {"operation text=\"", "tool_name text=\"", " name=\"", "comment text=\""})
    for (std::size_t at = 0; (at = job.find(field, at)) != job.npos; at += field.size())
      job.insert(at + field.size(), "50%x ");
  return job;
}

TEST(comments, have_no_sign_that_ends_the_program) {
  for (const tpost_machine* machine : post_machines()) {
    const std::string_view name = machine->description.name;
    if (name == "post_wedm_01" || name == "post_drill_04")
      continue;  // they tell the names themselves, to no ISO control
    const std::string_view sample = machine->description.process == machine_lathe  ? "samples/lathe.job"
                                    : machine->description.process == machine_wire ? "samples/wire_plain.job"
                                                                                   : "samples/milling_plain.job";
    const std::string job = with_signs(bytes_of(source_file(sample)));
    for (const bool with_options : {false, true}) {
      const tpost_test post{.machine = name, .controls = options_of(*machine, [&] { return with_options; })};
      const std::string program = upper_str(post.run(job).program);
      EXPECT_EQ(program.find("50%X"), program.npos) << name << "\n" << program;
    }
  }
}

TEST(comments, are_not_the_names_that_a_control_looks_up) {
  const std::string job =
      "sequence machine=wire\nheights height=0 second=30 effective=30\n"
      "pass number=1 count=1 technology=1 technology_name=\"50%X(A)\"\n"
      "line from=0,0 to=5,0 feed=4 technology=1 lead=yes\nline from=5,0 to=5,8 feed=4 technology=1\nend\n";
  struct {
    std::string_view machine;
    int option;
    std::string_view name;
  } const cases[] = {{"post_wedm_08", 124, "G11 (SEQ,50%X<A>)\r\n"},
                     {"post_wedm_09", 123, "(!TEC,50%X<A>)\r\n"},
                     {"post_wedm_22", 121, "G11(SEQ,50%X<A>,N1"},
                     {"post_laser_02", 0, "M102 (50%X<A>)\r\n"}};
  for (const auto& [machine, option, name] : cases) {
    tpost_test post{.machine = machine};
    if (option != 0) post.controls[option] = "1";
    const std::string program = post.run(job).program;
    EXPECT_NE(program.find(name), program.npos) << machine << "\n" << program;
  }
}

TEST(comments, have_no_blank_that_a_control_lacks) {
  const std::string job = with_signs(bytes_of(source_file("samples/milling_plain.job"))),
                    wire_job = with_signs(bytes_of(source_file("samples/wire_plain.job")));
  EXPECT_NE(tpost_test{.machine = "post_wedm_10"}.run(wire_job).program.find("50.X."), std::string::npos);
  EXPECT_NE(tpost_test{.machine = "post_mill_14"}.run(job).program.find(".50.X."), std::string::npos);
  EXPECT_NE(tpost_test{.machine = "post_mill_33"}.run(job).program.find("50-X-"), std::string::npos);
}

}  // namespace
}  // namespace kv
