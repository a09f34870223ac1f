#pragma once
// Dates and times, always local ones.
#include "platform/files/path.hpp"

#include <string>

namespace kv {

struct tdate_time {
  int year, month, day, hour, minute, second;
  friend auto operator<=>(const tdate_time&, const tdate_time&) = default;
};

tdate_time current_time();
// 0 = Sunday to 6 = Saturday.
int weekday(const tdate_time& date);

// When a file was last written. Returns a message number, 0 = success.
int read_file_time(const tpath& path, tdate_time& time);

// How the user writes dates and times: section "Intl" of regional.ini in his settings folder.
struct tregional {
  std::string short_date;      // sShortDate, a picture such as "dd/mm/yy"
  std::string long_date;       // sLongDate; empty leaves it to the language
  bool clock_24_hours;         // iTime=1
  bool leading_zero;           // iTLZero=1, for the hour
  std::string time_separator;  // sTime
  std::string morning;         // s1159, behind the time
  std::string afternoon;       // s2359
};
tregional regional_settings();

// Nothing else is handled meanwhile.
void wait_ms(int milliseconds);

}  // namespace kv
