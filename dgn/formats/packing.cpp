#include "dgn/formats/packing.hpp"

#include "platform/base/faults.hpp"

#define ZLIB_CONST
#include <array>
#include <zlib.h>

namespace kv::dgn {

namespace {

struct tinflation {
  z_stream stream{};
  int state = inflateInit(&stream);

  tinflation() = default;
  tinflation(const tinflation&) = delete;
  ~tinflation() { inflateEnd(&stream); }
};

}  // namespace

bool can_unpack() { return tinflation().state == Z_OK; }

bool begins_as_packed(std::string_view bytes) {
  if (bytes.size() < 2) return false;
  const unsigned method = static_cast<unsigned char>(bytes[0]), check = static_cast<unsigned char>(bytes[1]);
  return (method & 15) == Z_DEFLATED && (method * 256 + check) % 31 == 0;
}

int unpack(std::string_view packed, std::size_t most, std::string& result) {
  result.clear();
  tinflation inflation;
  auto& [stream, state] = inflation;
  stream.next_in = reinterpret_cast<const Bytef*>(packed.data());
  stream.avail_in = static_cast<uInt>(packed.size());
  std::array<char, 16384> piece;
  while (state == Z_OK && result.size() <= most) {
    stream.next_out = reinterpret_cast<Bytef*>(piece.data());
    stream.avail_out = piece.size();
    state = inflate(&stream, Z_NO_FLUSH);
    result.append(piece.data(), piece.size() - stream.avail_out);
  }
  const bool too_much = result.size() > most || state == Z_MEM_ERROR;
  if (state == Z_STREAM_END && !too_much) return 0;
  result.clear();
  return too_much ? fault::no_memory : fault::damaged_file;
}

}  // namespace kv::dgn
