#pragma once
// What the disk knows of a file.
#include "platform/base/time.hpp"

#include <cstdint>
#include <optional>

namespace kv {

struct tfile_facts {
  std::optional<tdate_time> created, written, read;  // not every disk keeps them
  std::int64_t size = 0;
};
std::optional<tfile_facts> read_file_facts(const tpath&);

}  // namespace kv
