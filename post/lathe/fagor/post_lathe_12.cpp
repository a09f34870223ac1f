// A Fagor-type lathe.
#include "post/lathe/fagor/fagor_lathe.hpp"

namespace kv {
namespace {

constexpr int line_numbers = 131;

class tpost_lathe_12 : public tfagor_lathe {
 public:
  explicit tpost_lathe_12(tpost_job& of) : tfagor_lathe(of, ",--MX,") {
    number_blocks = !letters || option(line_numbers);
  }
};

KELVORANE_MACHINE_NAMES("Torno tipo Fagor, 8035/8055", "Fagor-type lathe, 8035/8055", "Torno tipo Fagor, 8035/8055",
                        "Tour type Fagor, 8035/8055");

const tpost_machine machine({.name = "post_lathe_12",
                             .names = own_machine_names,
                             .process = machine_lathe,
                             .comment_limit = 30,
                             .program_number_limit = 5,
                             .help_number = 157,
                             .controls = {fagor_controls("  check 131 @line_number\n")},
                             .make = make_run<tpost_lathe_12>});

}  // namespace
}  // namespace kv
