#include "exchange/dwg/solids/solid_records.hpp"

#include "common/text/numbers.hpp"
#include "platform/base/byte_reader.hpp"
#include "platform/base/words.hpp"

#include <algorithm>
#include <cstdint>
#include <utility>

namespace kv::dwg {

titem titems::next() {
  if (failed_ || items_.empty()) {
    failed_ = true;
    return {};
  }
  const titem item = items_.front();
  items_ = items_.subspan(1);
  return item;
}

double titems::next_of(titem::tkind kind) {
  const titem item = next();
  failed_ = failed_ || item.kind != kind;
  return item.value;
}

bool titems::reversed() {
  const titem sense = next();
  return sense.kind == titem::number ? sense.value != 0 : sense.text == "reversed";
}

bool tsolid_record::is(std::string_view kind) const {
  return name.ends_with(kind) && (name.size() == kind.size() || name[name.size() - kind.size() - 1] == '-');
}

namespace {

constexpr std::string_view blanks = " \t\r\n";

bool ends_the_list(std::string_view name) { return name.starts_with("End-of") || name.starts_with("Begin-of"); }

// Without its attributes and its history.
void add_record(tsolid_records& records, tsolid_record record) {
  const std::ptrdiff_t common = records.version < 700 ? 1 : record.name == "transform" ? 2 : 3;
  record.items.erase(record.items.begin(), record.items.begin() + std::min(common, std::ssize(record.items)));
  records.list.push_back(std::move(record));
}

// --- as text

class twords {
 public:
  explicit twords(std::string_view text) : text_(text) {}

  // Empty at the end.
  std::string_view next() {
    take(text_.find_first_not_of(blanks));
    return take(text_.starts_with('#') ? 1 : text_.find_first_of(" \t\r\n#"));
  }

  void skip_line() {
    take(text_.find('\n'));
    take(1);
  }

  // Up to the end of a record; false when the text ends before.
  bool read_items(std::vector<titem>& items) {
    std::string_view word;
    while (!(word = next()).empty() && word != "#") items.push_back(item_of(word));
    return !word.empty();
  }

 private:
  std::string_view take(std::size_t count) {
    const std::string_view taken = text_.substr(0, count);
    text_.remove_prefix(taken.size());
    return taken;
  }

  titem item_of(std::string_view word) {
    if (word == "{" || word == "}") return {word == "{" ? titem::open : titem::close};
    const auto count = number_of<int>(word.substr(1));
    if (count && word.front() == '$') return {titem::pointer, static_cast<double>(*count)};
    if (count && word.front() == '@') {
      take(1);
      return {.text = take(static_cast<std::size_t>(*count))};
    }
    const auto value = read_real(word);
    return value ? titem{titem::number, *value} : titem{.text = word};
  }

  std::string_view text_;
};

std::optional<tsolid_records> read_text(std::string_view text) {
  twords words(text);
  tsolid_records records{number_of<int>(words.next()).value_or(0)};
  if (records.version <= 0) return {};
  for (int lines = records.version < 200 ? 1 : 3; lines > 0; --lines) words.skip_line();
  for (std::string_view name; !(name = words.next()).empty() && !ends_the_list(name);) {
    if (name.starts_with('-')) continue;  // records may be numbered
    tsolid_record record{std::string(name)};
    if (!words.read_items(record.items)) return {};
    add_record(records, std::move(record));
  }
  return records;
}

// --- in binary

constexpr std::size_t signature_size = 15;
constexpr std::uint8_t last_name_part = 13, name_part = 14, end_of_record = 17;

template <class T>
titem read_number(tbyte_reader& bytes, titem::tkind kind = titem::number) {
  return {kind, static_cast<double>(bytes.read<T>())};
}

template <class Size>
titem read_word(tbyte_reader& bytes) {
  return {.text = bytes.take(bytes.read<Size>())};
}

titem read_item(tbyte_reader& bytes, std::uint8_t tag) {
  if (tag == 2) return read_number<std::int8_t>(bytes);
  if (tag == 3) return read_number<std::int16_t>(bytes);
  if (tag == 4 || tag == 21) return read_number<std::int32_t>(bytes);
  if (tag == 23) return read_number<std::int64_t>(bytes);
  if (tag == 5) return read_number<float>(bytes);
  if (tag == 6) return read_number<double>(bytes);
  if (tag == 12) return read_number<std::int32_t>(bytes, titem::pointer);
  if (tag == 7 || tag == last_name_part || tag == name_part) return read_word<std::uint8_t>(bytes);
  if (tag == 8) return read_word<std::uint16_t>(bytes);
  if (tag == 9 || tag == 18) return read_word<std::uint32_t>(bytes);
  if (tag == 10 || tag == 11) return {.text = tag == 10 ? "reversed" : "forward"};
  if (tag == 15 || tag == 16) return {tag == 15 ? titem::open : titem::close};
  bytes.fail();
  return {};
}

std::string read_name(tbyte_reader& bytes) {
  std::string name;
  std::uint8_t tag = 0;
  while ((tag = bytes.read<std::uint8_t>()) == name_part) name.append(read_item(bytes, tag).text) += '-';
  if (tag != last_name_part) bytes.fail();
  return name.append(read_item(bytes, tag).text);
}

std::vector<titem> read_items(tbyte_reader& bytes) {
  std::vector<titem> items;
  for (std::uint8_t tag = 0; (tag = bytes.read<std::uint8_t>()) != end_of_record && !bytes.failed();) {
    const bool is_point = tag == 19 || tag == 20;
    if (!is_point) items.push_back(read_item(bytes, tag));
    for (int i = 0; is_point && i < 3; ++i) items.push_back(read_number<double>(bytes));
  }
  return items;
}

std::optional<tsolid_records> read_binary(tbyte_reader bytes) {
  tsolid_records records{bytes.read_at<std::int32_t>(signature_size)};
  bytes.skip(12);
  for (int head = 0; head < 6; ++head) read_item(bytes, bytes.read<std::uint8_t>());
  while (bytes.left() > 0) {
    std::string name = read_name(bytes);
    if (ends_the_list(name)) break;
    add_record(records, {std::move(name), read_items(bytes)});
  }
  return bytes.failed() ? std::nullopt : std::optional(std::move(records));
}

}  // namespace

std::optional<tsolid_records> read_solid_records(std::string_view bytes) {
  const bool binary = bytes.starts_with("ACIS BinaryFile") || bytes.starts_with("ASM BinaryFile4");
  return binary ? read_binary(tbyte_reader(bytes)) : read_text(bytes);
}

std::vector<titem> items_of_text(std::string_view text) {
  std::vector<titem> items;
  twords(text).read_items(items);
  return items;
}

}  // namespace kv::dwg
