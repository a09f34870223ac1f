#include "exchange/dwg/file/bits.hpp"

#include <bit>

namespace kv::dwg {

tbits tbits::part(std::uint64_t from, std::uint64_t to) const {
  tbits inner = *this;
  if (from > to || to > end_) {
    inner.fail();
    return inner;
  }
  inner.position_ = from;
  inner.end_ = to;
  return inner;
}

bool tbits::holds(std::uint64_t count, unsigned bits_each) {
  if (count > left() / bits_each) fail();
  return !failed_;
}

unsigned tbits::bits(unsigned count) {
  if (count > left()) {
    fail();
    return 0;
  }
  const std::size_t at = position_ / 8;
  const auto reach = static_cast<unsigned>(position_ % 8) + count;
  unsigned window = static_cast<unsigned>(static_cast<unsigned char>(bytes_[at])) << 8;
  if (reach > 8) window |= static_cast<unsigned char>(bytes_[at + 1]);
  position_ += count;
  return (window >> (16 - reach)) & ((1u << count) - 1);
}

std::uint64_t tbits::raw(unsigned count) {
  std::uint64_t number = 0;
  for (unsigned i = 0; i < count; ++i) number |= std::uint64_t{byte()} << (8 * i);
  return number;
}

double tbits::raw_real() { return std::bit_cast<double>(raw(8)); }

std::string tbits::bytes(std::uint64_t count) {
  std::string read(holds(count, 8) ? count : 0, '\0');
  for (char& each : read) each = static_cast<char>(byte());
  return read;
}

std::uint16_t tbits::short_number() {
  const unsigned form = bits(2);
  return form == 0 ? raw_short() : form == 1 ? byte() : form == 2 ? 0 : 256;
}

std::uint32_t tbits::long_number() {
  const unsigned form = bits(2);
  if (form == 3) fail();
  return form == 0 ? raw_long() : form == 1 ? byte() : 0;
}

std::uint64_t tbits::longest_number() { return raw(bits(3)); }

double tbits::real() {
  const unsigned form = bits(2);
  if (form == 3) fail();
  return form == 0 ? raw_real() : form == 1 ? 1 : 0;
}

double tbits::real_near(double usual) {
  const unsigned form = bits(2);
  if (form == 0) return usual;
  if (form == 3) return raw_real();
  std::uint64_t upper = std::bit_cast<std::uint64_t>(usual) >> 32;
  if (form == 2) upper = (upper & 0xFFFF0000) | raw(2);
  return std::bit_cast<double>(upper << 32 | raw(4));
}

thandle tbits::handle(thandle own) {
  const unsigned code = bits(4), size = bits(4);
  if (size > sizeof(thandle)) fail();
  thandle value = 0;
  for (unsigned i = 0; i < size; ++i) value = value << 8 | byte();
  switch (code) {
    case 6:
      return own + 1;
    case 8:
      return own - 1;
    case 10:
      return own + value;
    case 12:
      return own - value;
    default:
      return value;
  }
}

void tbits::skip_bits(std::uint64_t count) {
  if (holds(count, 1)) position_ += count;
}

void tbits::skip_bytes(std::uint64_t count) {
  if (holds(count, 8)) position_ += 8 * count;
}

void tbits::skip_shorts(int count) {
  while (count-- > 0) short_number();
}

void tbits::skip_longs(int count) {
  while (count-- > 0) long_number();
}

void tbits::skip_reals(int count) {
  while (count-- > 0) real();
}

// They are found from behind: a bit that says whether there are any, and before it their size in one or two words.
std::optional<tbits> split_off_texts(tbits& stream) {
  const tbits whole = stream;
  std::uint64_t at = whole.end();
  auto step_back = [&](std::uint64_t count) {
    at -= count;
    const tbits passed = whole.part(at, at + count);
    stream = passed.failed() ? passed : stream.part(whole.position(), at);
    return passed;
  };
  if (!step_back(1).bit()) return {};
  std::uint64_t size = step_back(16).raw_short();
  if (size & 0x8000) size = (size & 0x7FFF) + (std::uint64_t{step_back(16).raw_short()} << 15);
  return step_back(size);
}

}  // namespace kv::dwg
