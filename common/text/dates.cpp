#include "common/text/dates.hpp"

#include "common/text/format.hpp"

#include <algorithm>
#include <string_view>
#include <utility>

namespace kv {
namespace {

constexpr int long_date_picture = 512;

std::string two_digits(int n) { return {char('0' + n / 10), char('0' + n % 10)}; }

}  // namespace

std::string format_time(const std::optional<tdate_time>& time) {
  tdate_time t = time ? *time : current_time();
  tregional form = regional_settings();
  int hour = form.clock_24_hours ? t.hour : (t.hour + 11) % 12 + 1;
  return (form.leading_zero ? two_digits(hour) : int_to_str(hour)) + form.time_separator + two_digits(t.minute) +
         form.time_separator + two_digits(t.second) + (t.hour < 12 ? form.morning : form.afternoon);
}

std::string format_date(bool long_form, const std::optional<tdate_time>& date,
                        const std::function<std::string(int)>& ui_text) {
  tdate_time d = date ? *date : current_time();
  tregional form = regional_settings();
  if (form.long_date.empty()) form.long_date = ui_text(long_date_picture);
  // Of elements that begin alike, the longest comes first.
  const std::pair<std::string_view, std::string> elements[] = {
      {"yyyy", int_to_str(d.year)},
      {"yy", two_digits(d.year % 100)},
      {"mmmm", ui_text(500 + d.month - 1)},
      {"mmm", ui_text(530 + d.month - 1)},
      {"mm", two_digits(d.month)},
      {"m", int_to_str(d.month)},
      {"dddd", ui_text(520 + weekday(d))},
      {"ddd", ui_text(550 + weekday(d))},
      {"dd", two_digits(d.day)},
      {"d", int_to_str(d.day)},
  };
  std::string text;
  for (std::string_view rest = long_form ? form.long_date : form.short_date; !rest.empty();) {
    if (rest[0] == '\'' || rest[0] == '"') {
      std::size_t end = std::min(rest.find(rest[0], 1), rest.size());
      text += rest.substr(1, end - 1);
      rest.remove_prefix(std::min(end + 1, rest.size()));
      continue;
    }
    auto begins = [&](const auto& element) { return lower_str(rest.substr(0, element.first.size())) == element.first; };
    auto element = std::ranges::find_if(elements, begins);
    bool found = element != std::end(elements);
    text += found ? std::string_view(element->second) : rest.substr(0, 1);
    rest.remove_prefix(found ? element->first.size() : 1);
  }
  return text.substr(0, 40);
}

}  // namespace kv
