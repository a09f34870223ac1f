// A vertical lathe with a Fagor-type control, with feeds by the turn or by the minute.
#include "post/lathe/fagor/fagor_lathe.hpp"
#include "post/lathe/vertical_lathe.hpp"

namespace kv {
namespace {

constexpr int feeds_by_minute = 131;

class tpost_lathe_08 : public tvertical_lathe<tfagor_lathe> {
 public:
  explicit tpost_lathe_08(tpost_job& of) : tvertical_lathe(of, std::string_view(",MX")) {}

 private:
  // At a constant cutting speed nobody knows the turns of a minute.
  bool by_minute() const { return option(feeds_by_minute) && !option(table.options.constant_speed); }
  int feed_code() const override { return by_minute() ? 94 : 95; }

  void post_write_feed(double by_turn) override {
    if (by_minute()) post_write_int('F', whole_number(by_turn * feed_speed()));
    else post_write_number('F', by_turn);
  }

  void post_fixed_speed_code() override {
    post_write_g(97);
    post_end_block();
    post_begin_block();
  }
};

KELVORANE_MACHINE_NAMES("Torno vertical tipo Fagor", "Fagor-type vertical lathe", "Torno vertical tipo Fagor",
                        "Tour vertical type Fagor");

const tpost_machine machine({.name = "post_lathe_08",
                             .names = own_machine_names,
                             .process = machine_lathe,
                             .comment_limit = 30,
                             .program_number_limit = 5,
                             .help_number = 166,
                             .controls = {fagor_controls("  check 131 \"G94 (mm/min)\"\n"), vertical_lathe_controls()},
                             .make = make_run<tpost_lathe_08>});

}  // namespace
}  // namespace kv
