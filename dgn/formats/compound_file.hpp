#pragma once
// The container of a V8 file: folders and streams, in chains of sectors. Each sector and each entry is given out once,
// so rings end and all streams together are no larger than the file; whoever needs one again keeps it.
#include <cstddef>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kv::dgn {

bool is_compound_file(std::string_view bytes);

// Up to a zero, in Windows-1252.
std::string from_utf16(std::string_view bytes);

class tcompound_file {
 public:
  using tfolder = std::map<std::string, std::uint32_t, std::less<>>;  // entries by name

  explicit tcompound_file(std::string_view bytes);  // which stay the caller's
  tcompound_file(const tcompound_file&) = delete;

  tfolder root() { return listed(0); }
  // Empty when there is none.
  tfolder folder(const tfolder& parent, std::string_view name);
  // None when it is missing or not whole.
  std::optional<std::string> stream(const tfolder& parent, std::string_view name);
  // Whether a folder that was asked for has lost entries.
  bool damaged() const { return damaged_; }

 private:
  struct tsectors {
    std::string_view bytes;
    std::size_t size = 0;  // of one
    std::string table;     // for each the number of the next
    std::vector<bool> taken;

    void cut_from(std::string_view all, std::size_t sector_size);
    std::string_view take(std::uint32_t sector);
    // As far as it leads.
    std::string chain(std::uint32_t first, std::size_t most = SIZE_MAX);
  };

  void read_table(std::string_view head);
  std::string_view entry(std::uint32_t number) const;
  tfolder listed(std::uint32_t folder);

  tsectors large_, small_;
  std::string directory_, small_sectors_;
  std::vector<bool> listed_;
  std::uint32_t small_limit_ = 0;
  bool damaged_ = false;
};

}  // namespace kv::dgn
