#include "exchange/dwg/file/containers.hpp"

#include "platform/base/faults.hpp"

#include <algorithm>
#include <utility>

namespace kv::dwg {

namespace {

// Drawings unpack to about ten times their size.
constexpr std::uint64_t most_growth = 64, least_allowance = 16 << 20;

constexpr std::pair<std::string_view, std::string tsections::*> section_names[] = {
    {"AcDb:Header", &tsections::header},
    {"AcDb:Classes", &tsections::classes},
    {"AcDb:Handles", &tsections::handles},
    {"AcDb:AcDbObjects", &tsections::objects},
    {"AcDb:AcDsPrototype_1b", &tsections::store}};

}  // namespace

tpages::tpages(std::string_view file, std::uint64_t first_page, tsections& sections)
    : unlisted_(file.substr(std::min(first_page, file.size()))),
      allowance_(least_allowance + most_growth * file.size()),
      sections_(sections) {}

void tpages::add(std::uint64_t number, std::uint64_t size) {
  const std::string_view page = unlisted_.substr(0, size);
  unlisted_.remove_prefix(page.size());
  if (!page.empty()) pages_.emplace(number, page);
}

std::string_view tpages::take(std::uint64_t number) {
  const auto page = pages_.extract(number);
  return page ? page.mapped() : std::string_view();
}

bool tpages::begin_section(std::string_view name, std::uint64_t size, bool encrypted) {
  const auto known = std::ranges::find(section_names, name, [](const auto& entry) { return entry.first; });
  if (known == std::end(section_names)) return false;
  if (encrypted) sections_.error = fault::unreadable_version;
  section_ = &(sections_.*known->second);
  section_size_ = size;
  return !encrypted;
}

// Pages that hold only zeros are not stored, and the last one may be longer than the section.
void tpages::put(std::uint64_t offset, const std::optional<std::string>& page) {
  if (!page || !allowance_.spend(page->size())) return note_damage();
  if (offset > section_size_ || !fill_with_zeros(offset)) return note_damage();
  const std::string_view kept = std::string_view(*page).substr(0, section_size_ - offset);
  section_->resize(std::max(section_->size(), offset + kept.size()));
  kept.copy(section_->data() + offset, kept.size());
}

void tpages::end_section() {
  if (!fill_with_zeros(section_size_)) note_damage();
}

void tpages::note_damage() {
  if (sections_.error == 0) sections_.error = fault::damaged_file;
}

bool tpages::fill_with_zeros(std::uint64_t size) {
  if (size <= section_->size()) return true;
  if (!allowance_.spend(size - section_->size())) return false;
  section_->resize(size);
  return true;
}

}  // namespace kv::dwg
