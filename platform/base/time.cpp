#include "platform/base/time.hpp"

#include "platform/base/file_facts.hpp"
#include "platform/base/ini.hpp"
#include "platform/files/file_results.hpp"
#include "platform/files/user_folders.hpp"

#include <cerrno>
#include <chrono>
#include <ctime>
#include <fcntl.h>
#include <sys/stat.h>
#include <thread>

namespace kv {
namespace {

tdate_time local(std::time_t moment) {
  std::tm t{};
  localtime_r(&moment, &t);
  return {t.tm_year + 1900, t.tm_mon + 1, t.tm_mday, t.tm_hour, t.tm_min, t.tm_sec};
}

}  // namespace

tdate_time current_time() { return local(std::time(nullptr)); }

int weekday(const tdate_time& date) {
  std::chrono::year_month_day day{std::chrono::year(date.year), std::chrono::month(unsigned(date.month)),
                                  std::chrono::day(unsigned(date.day))};
  return day.ok() ? int(std::chrono::weekday(day).c_encoding()) : 0;
}

int read_file_time(const tpath& path, tdate_time& time) {
  struct stat status;
  if (stat(path.native().c_str(), &status) != 0) return file_result(errno);
  time = local(status.st_mtime);
  return 0;
}

std::optional<tfile_facts> read_file_facts(const tpath& path) {
  struct statx status;
  if (statx(AT_FDCWD, path.native().c_str(), 0, STATX_BASIC_STATS | STATX_BTIME, &status) != 0) return std::nullopt;
  auto time_of = [&](unsigned kind, const statx_timestamp& stamp) {
    return status.stx_mask & kind ? std::optional(local(stamp.tv_sec)) : std::nullopt;
  };
  return tfile_facts{time_of(STATX_BTIME, status.stx_btime), time_of(STATX_MTIME, status.stx_mtime),
                     time_of(STATX_ATIME, status.stx_atime), static_cast<std::int64_t>(status.stx_size)};
}

tregional regional_settings() {
  tini profile = read_ini(user_settings_folder() / "regional.ini");
  auto text = [&](std::string_view key, std::size_t length, std::string_view missing) {
    return profile.text("Intl", key, missing).substr(0, length);
  };
  return {.short_date = text("sShortDate", 40, "dd/mm/yy"),
          .long_date = text("sLongDate", 40, ""),
          .clock_24_hours = profile.number("Intl", "iTime", 1) == 1,
          .leading_zero = profile.number("Intl", "iTLZero", 1) == 1,
          .time_separator = text("sTime", 4, ":"),
          .morning = text("s1159", 4, ""),
          .afternoon = text("s2359", 4, "")};
}

void wait_ms(int milliseconds) { std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds)); }

}  // namespace kv
