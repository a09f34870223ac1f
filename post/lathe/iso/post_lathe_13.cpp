// An ISO lathe with threads in one G76 block, rigid tapping, and G28 or G53 on the way to the next tool.
#include "post/lathe/iso/iso_options.hpp"

namespace kv {
namespace {

constexpr tiso_lathe_table own_table = [] {
  tiso_lathe_table own{.lathe = {.words = iso_words, .options = usual_options}, .operators_text = true};
  own.lathe.options.reference_return = 129;
  own.lathe.options.machine_coordinates = 130;
  return own;
}();

class tpost_lathe_13 : public tiso_lathe {
 public:
  explicit tpost_lathe_13(tpost_job& of) : tiso_lathe(of, own_table) {}

 private:
  bool has_cycle() const override { return true; }

  void post_thread() override {
    for (int i = 0; i < thread.starts; ++i)
      post_block([&] {
        post_write_g(76);
        post_write_int('A', whole_number(thread.angle));
        post_write_words({{"D", thread.pass}, {"F", thread.pitch}});
        post_write_axis('I', -thread.slope * thread.way());
        post_write_number('K', thread.depth);
        post_write_int('P', 2);
        post_write_thousandths('Q', thread.start_angle(i));
        post_write_words({{"X", x_direction() * thread.at_exit(thread.last)}, {"Z", thread.exit()}});
      });
  }
};

KELVORANE_MACHINE_NAMES("Torno ISO, G76 em um bloco", "ISO lathe, one-block G76", "Torno ISO, G76 en un bloque",
                        "Tour ISO, G76 en un bloc");

const tpost_machine machine({.name = "post_lathe_13",
                             .names = own_machine_names,
                             .process = machine_lathe,
                             .comment_limit = 60,
                             .program_number_limit = 4,
                             .help_number = 160,
                             .controls = {lathe_controls(usual_check_boxes), {.description = R"(group @tool_change
  radio 128 @standard checked
  radio 129 "G28"
  radio 130 "G53"
)"}},
                             .make = make_run<tpost_lathe_13>});

}  // namespace
}  // namespace kv
