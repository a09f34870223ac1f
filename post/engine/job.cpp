#include "post/engine/job.hpp"

#include "common/text/dates.hpp"
#include "platform/files/files.hpp"

namespace kv {

std::string file_date_time_text(const tpath& path, const tui_texts& texts) {
  tdate_time written;
  if (read_file_time(path, written) != 0) return {};
  auto text = [&](int number) { return ui_text(texts, number); };
  return format_date(false, written, text) + " " + format_time(written);
}

}  // namespace kv
