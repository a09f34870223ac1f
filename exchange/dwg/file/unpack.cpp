#include "exchange/dwg/file/unpack.hpp"

#include "platform/base/byte_reader.hpp"

#include <algorithm>
#include <cstdint>
#include <utility>

namespace kv::dwg {

namespace {

struct tmatch {
  std::size_t length = 0, distance = 0;
  std::size_t run = 0;  // so many bytes follow it as they stand
};

class tunpacker {
 protected:
  tunpacker(std::string_view packed, std::size_t most) : packed_(packed), most_(most) {}

  std::size_t next() { return packed_.read<std::uint8_t>(); }

  bool has_room(std::size_t count) {
    if (count > most_ - unpacked_.size()) packed_.fail();
    return !packed_.failed();
  }

  std::string_view take_run(std::size_t count) { return has_room(count) ? packed_.take(count) : std::string_view(); }

  // It may reach into itself.
  void repeat(const tmatch& match) {
    const std::size_t at = unpacked_.size();
    if (match.distance == 0 || match.distance > at) packed_.fail();
    if (!has_room(match.length)) return;
    unpacked_.resize(at + match.length);
    for (std::size_t i = at; i < unpacked_.size(); ++i) unpacked_[i] = unpacked_[i - match.distance];
  }

  std::optional<std::string> result() { return packed_.failed() ? std::nullopt : std::optional(std::move(unpacked_)); }

  tbyte_reader packed_;
  std::string unpacked_;

 private:
  std::size_t most_;
};

class tunpacker_2004 : tunpacker {
 public:
  tunpacker_2004(std::string_view packed, std::size_t most) : tunpacker(packed, most) {}

  std::optional<std::string> unpack() {
    constexpr std::size_t end_of_data = 0x11;
    std::size_t order = next();
    bool run_may_stand = order <= end_of_data;
    if (!run_may_stand) {
      unpacked_ += take_run(order - end_of_data);
      order = next();
    }
    for (; order != end_of_data && !packed_.failed(); order = next()) {
      if (order >= 0x10) {
        const tmatch match = read_match(order);
        repeat(match);
        unpacked_ += take_run(match.run);
        run_may_stand = match.run == 0;
      } else if (std::exchange(run_may_stand, false)) {
        unpacked_ += take_run(length_of(order, 15) + 3);
      } else {
        packed_.fail();
      }
    }
    return result();
  }

 private:
  // What doesn't fit into the order's bits goes on in the bytes behind it.
  std::size_t length_of(std::size_t order, std::size_t mask) {
    if ((order & mask) != 0) return order & mask;
    std::size_t length = mask, more = 0;
    while ((more = next()) == 0 && !packed_.failed()) length += 255;
    return length + more;
  }

  tmatch read_match(std::size_t order) {
    if (order >= 0x40) return {(order >> 4) - 1, ((order >> 2) & 3) + (next() << 2) + 1, order & 3};
    const bool far = order < 0x20;
    const std::size_t length = length_of(order, far ? 7 : 31) + 2, word = packed_.read<std::uint16_t>();
    return {length, (word >> 2) + (far ? ((order & 8) << 11) + 0x4000 : 1), word & 3};
  }
};

class tunpacker_2007 : tunpacker {
 public:
  tunpacker_2007(std::string_view packed, std::size_t most) : tunpacker(packed, most) {}

  std::optional<std::string> unpack() {
    std::size_t run = first_run();
    while (true) {
      copy_run(run);
      if (packed_.left() == 0) return result();
      run = copy_matches();
    }
  }

 private:
  std::size_t first_run() {
    const std::size_t order = next();
    if (order >> 4 != 2) return run_length(order);
    packed_.skip(2);
    return next() & 7;
  }

  std::size_t run_length(std::size_t order) {
    if (order > 0x0F) packed_.fail();
    if (order != 0x0F) return order + 8;
    std::size_t more = next(), length = order + 8 + more;
    for (bool goes_on = more == 0xFF; goes_on; goes_on = more == 0xFFFF) {
      more = packed_.read<std::uint16_t>();
      length += more;
    }
    return length;
  }

  // Answers the length of the run behind them.
  std::size_t copy_matches() {
    std::size_t order = next();
    while (true) {
      const tmatch match = read_match(order);
      repeat(match);
      if (match.run != 0 || packed_.left() == 0) return match.run;
      order = next();
      if (order < 0x10) return run_length(order);
      if (order >= 0xF0) order &= 0x0F;
    }
  }

  tmatch read_match(std::size_t order) {
    const std::size_t a = next();
    if (order >= 0x30) return {order >> 4, (order & 15) + ((a & 0xF8) << 1) + 1, a & 7};
    const std::size_t b = next();
    if (order < 0x10) return {order + 19 + ((b >> 3) & 16), ((b & 0x78) << 5) + a + 1, b & 7};
    if (order < 0x20) return {(order & 15) + 3, ((b & 0xF8) << 5) + a + 1, b & 7};
    const std::size_t c = next();
    if (order < 0x28) return {(order & 7) + (c & 0xF8), a + (b << 8), c & 7};
    const std::size_t d = next();
    return {(order & 7) + (c << 3) + ((d & 0xF8) << 8) + 256, a + (b << 8) + 1, d & 7};
  }

  // Each portion of a run is stored in pieces, the last one first.
  void copy_run(std::size_t count) {
    static constexpr std::string_view piece_sizes[] = {
        "",      "1",      "11",  "111",  "4",     "41",     "141",  "1411",  "8",      "81",      "181",
        "1811",  "84",     "841", "1841", "18411", "88",     "818",  "1881",  "88111",  "884",     "8841",
        "88411", "884111", "888", "8818", "88181", "881811", "8884", "88841", "888411", "1188841", "8888"};
    for (std::string_view run = take_run(count); !run.empty();) {
      const std::size_t portion = std::min<std::size_t>(run.size(), 32);
      unpacked_.resize(unpacked_.size() + portion);
      char* to = unpacked_.data() + unpacked_.size();
      for (const char digit : piece_sizes[portion]) {
        const auto size = static_cast<std::size_t>(digit - '0');
        to -= size;
        run.remove_prefix(run.copy(to, size));
      }
    }
  }
};

}  // namespace

std::optional<std::string> unpack_2004(std::string_view packed, std::size_t most) {
  return tunpacker_2004(packed, most).unpack();
}

std::optional<std::string> unpack_2007(std::string_view packed, std::size_t most) {
  return tunpacker_2007(packed, most).unpack();
}

}  // namespace kv::dwg
