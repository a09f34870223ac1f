#pragma once
// A stream of bits whose texts, thicknesses and normals are read as the file's version has them.
#include "exchange/dwg/file/bits.hpp"
#include "exchange/dwg/file/version.hpp"

#include <optional>
#include <string>

namespace kv::dwg {

class tfields : public tbits {
 public:
  tfields(const tbits& stream, tversion version, int code_page = 1252)
      : tbits(stream), version_(version), code_page_(code_page) {}

  tversion version() const { return version_; }
  // The fields end at this position. From 2007 on that is behind their texts, which can't be read before.
  void end_at(std::uint64_t position);

  std::string text();  // in Windows-1252
  void skip_thickness();
  tpoint3 normal();

 private:
  std::string text_of_bytes();
  std::string text_of_units();

  tversion version_;
  int code_page_;
  std::optional<tbits> texts_;
};

}  // namespace kv::dwg
