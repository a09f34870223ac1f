#include "post/lathe/lathe_settings.hpp"

#include "common/text/format.hpp"
#include "common/text/numbers.hpp"
#include "post/engine/block_fields.hpp"

#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <utility>

namespace kv {
namespace {

// What stands before the next separator, which goes with it.
std::string_view take_part(std::string_view& rest, char separator) {
  std::string_view part = rest.substr(0, rest.find(separator));
  rest.remove_prefix(std::min(part.size() + 1, rest.size()));
  return part;
}

tspindle_range lathe_parse_range(int highest_speed, tlathe_gears gears, std::string_view codes) {
  constexpr std::size_t code_length = 5;
  std::string code_1(take_part(codes, ',')), code_2(codes);
  if (gears != gears_by_program) code_2 = int_to_str(highest_speed);
  return {highest_speed, code_1.substr(0, code_length), code_2.substr(0, code_length)};
}

}  // namespace

std::vector<std::string> lathe_load_sets(const tini& ini) {
  constexpr int most = 99;
  std::vector<std::string> sets;
  for (int i = 1; i <= most; ++i) {
    std::string set = ini.text("Geral", (i < 10 ? "Torno_0" : "Torno_") + int_to_str(i));
    if (set.empty()) break;
    sets.push_back(std::move(set));
  }
  return sets;
}

tlathe_settings::tlathe_settings(const tpath& ini, std::string_view set) : ini_(read_ini(ini)), set_(set) {
  lathe_read_set();
}

void tlathe_settings::lathe_read_set() {
  constexpr std::size_t most_ranges = 50;
  int gears = ini_.number(set_, "Tipo", gears_by_hand);
  if (gears >= gears_by_hand && gears <= gears_by_program) gears_ = static_cast<tlathe_gears>(gears);
  std::string speeds = ini_.text(set_, "Rotacoes");
  for (std::string_view rest = speeds; !rest.empty() && ranges_.size() < most_ranges;)
    if (auto speed = text_to_int(take_part(rest, ',')))
      ranges_.push_back(lathe_parse_range(*speed, gears_, ini_.text(set_, int_to_str(*speed))));
}

tspindle_range tlathe_settings::lathe_spindle_range(int speed) const {
  if (ranges_.empty()) return {};
  auto last = ranges_.end() - 1;
  auto range = std::find_if(ranges_.begin(), last, [&](const tspindle_range& r) { return r.highest_speed >= speed; });
  auto distance = [&](const tspindle_range& r) { return std::llabs(std::int64_t{r.highest_speed} - speed); };
  if (gears_ == gears_by_hand && range != last && distance(range[1]) < distance(*range)) ++range;
  return *range;
}

std::string tlathe_settings::lathe_user_block_line(std::string_view name, tblock_use use, int line,
                                                   std::span<const float> values) const {
  constexpr std::string_view endings[] = {"", "_1", "_N"};
  std::string key = std::string(name).append(endings[static_cast<std::size_t>(use)]);
  std::string text = fill_block_fields(ini_.text(set_, key), values);
  if (line == 0) return text;
  std::string_view rest = text;
  while (--line > 0) take_part(rest, '\\');
  return std::string(take_part(rest, '\\'));
}

}  // namespace kv
