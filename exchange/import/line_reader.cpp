#include "exchange/import/line_reader.hpp"

#include <algorithm>

namespace kv {

tline_reader::tline_reader(const tpath& path, std::size_t longest) : longest_(longest), buffer_(32 * 1024) {
  constexpr std::string_view utf8_mark = "\xEF\xBB\xBF";
  error_ = file_.open(path, topen::read);
  if (fill() && unread_.starts_with(utf8_mark)) unread_.remove_prefix(utf8_mark.size());
}

bool tline_reader::fill() {
  if (unread_.empty() && error_ == 0) {
    unread_ = {reinterpret_cast<const char*>(buffer_.data()), file_.read_some(buffer_)};
    error_ = file_.result();
  }
  return !unread_.empty();
}

bool tline_reader::at_end() {
  constexpr char control_z = 26;
  return !fill() || unread_.front() == control_z;
}

void tline_reader::expect_records(std::size_t columns) {
  if (unread_.substr(0, columns + 2).find_first_of("\r\n") == unread_.npos) record_columns_ = columns;
}

bool tline_reader::next_record() {
  while (line_.size() < record_columns_ && fill()) {
    const std::string_view part = unread_.substr(0, record_columns_ - line_.size());
    line_.append(part);
    unread_.remove_prefix(part.size());
  }
  return error_ == 0;
}

bool tline_reader::next() {
  line_.clear();
  if (at_end()) return false;
  ++count_;
  if (record_columns_ != 0) return next_record();
  do {
    const auto end = std::ranges::find_if(unread_, [](char c) { return c == '\n' || c == '\r'; });
    const auto length = static_cast<std::size_t>(end - unread_.begin());
    line_.append(unread_.substr(0, std::min(length, longest_ - line_.size())));
    unread_.remove_prefix(length);
  } while (unread_.empty() && fill());
  if (unread_.empty()) return error_ == 0;

  const bool carriage_return = unread_.front() == '\r';
  unread_.remove_prefix(1);
  if (carriage_return && fill() && unread_.front() == '\n') unread_.remove_prefix(1);
  return true;
}

}  // namespace kv
