#include "post/contour/cylindrical/cylindrical_run.hpp"

#include <string>

namespace kv {
namespace {

constexpr int with_line_numbers = 120, arcs_by_radius = 121, dressing = 122;

}  // namespace

tpost_controls cylindrical_controls(std::string_view radius_caption) {
  return {std::string("group @options\n  check 120 @line_number\n  check 121 ")
              .append(radius_caption)
              .append("\n  check 122 \"Dressar|Dress|Diamantar|Dresser\"\n")};
}

tcylindrical_run::tcylindrical_run(tpost_job& of, const tcontour_table& table, char letter_of_radius)
    : tcontour_run(of, table) {
  if (option(arcs_by_radius)) radius_letter = letter_of_radius;
  number_blocks = option(with_line_numbers);
  block_number = 1;
  comp_side = side_unset;
  if (dresses())
    for (taxis_word* word : {&axes.x, &axes.y, &axes.i, &axes.j}) word->factor = -word->factor;
}

bool tcylindrical_run::dresses() const { return option(dressing); }

void tcylindrical_run::post_move(const telement& move) {
  post_block([&] {
    post_set_motion(motion_of(move));
    post_set_compensation(element_compensation(move));
    post_move_words(move);
    post_set_feed(element_feed(move));
  });
}

}  // namespace kv
