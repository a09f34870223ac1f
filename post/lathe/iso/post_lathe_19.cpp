// An ISO lathe in either system of G codes: G99 and G50, or G95 and G92.
#include "post/lathe/iso/iso_options.hpp"

namespace kv {
namespace {

constexpr tiso_lathe_table own_table = [] {
  tiso_lathe_table own = two_systems_table;
  own.limit_first = true;
  return own;
}();

class tpost_lathe_19 : public tiso_lathe {
 public:
  explicit tpost_lathe_19(tpost_job& of) : tiso_lathe(of, own_table) {}
};

KELVORANE_MACHINE_NAMES("Torno ISO, dois sistemas de códigos G", "ISO lathe, two G-code systems",
                        "Torno ISO, dos sistemas de códigos G", "Tour ISO, deux systèmes de codes G");

const tpost_machine machine({.name = "post_lathe_19",
                             .names = own_machine_names,
                             .process = machine_lathe,
                             .comment_limit = 20,
                             .program_number_limit = 8,
                             .help_number = 163,
                             .controls = {lathe_controls(two_systems_check_boxes)},
                             .make = make_run<tpost_lathe_19>});

}  // namespace
}  // namespace kv
