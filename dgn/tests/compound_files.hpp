#pragma once
// Writes the container of V8 files, and the numbers in them.
#include <algorithm>
#include <cstdint>
#include <cstring>
#include <map>
#include <string>
#include <vector>
#include <zlib.h>

namespace kv::dgn {

template <class T>
std::string bytes_for(T number) {
  return {reinterpret_cast<const char*>(&number), sizeof number};
}

// The bytes grow as needed.
inline void put(std::string& bytes, std::size_t position, const std::string& part) {
  bytes.resize(std::max(bytes.size(), position + part.size()));
  bytes.replace(position, part.size(), part);
}

inline std::string utf16(const std::string& text) {
  std::string wide;
  for (const char letter : text) wide += {letter, '\0'};
  return wide;
}

inline std::string packed(const std::string& bytes) {
  uLongf size = compressBound(bytes.size());
  std::string result(size, '\0');
  compress(reinterpret_cast<Bytef*>(result.data()), &size, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size());
  return result.substr(0, size);
}

using tstreams = std::map<std::string, std::string>;  // by their paths, "folder/name"

// The order in the file: the tables, their further lists, the directory, the small table, small and large streams.
class tcompound_writer {
 public:
  static constexpr std::uint32_t chain_end = 0xFFFFFFFE, small_limit = 4096;

  // A sector has 2 to that power bytes.
  explicit tcompound_writer(std::uint16_t shift = 9) : shift_(shift) {}

  std::string file(const tstreams& streams) {
    std::size_t bytes = 0;
    for (const auto& [path, stream] : streams) bytes += stream.size() + 2 * sector_;
    tables_ = 1 + bytes / sector_ / (sector_ / 5);
    const std::size_t lists = tables_ <= 109 ? 0 : 1 + (tables_ - 110) / (sector_ / 4 - 1);
    large_.store(std::string((tables_ + lists) * sector_, '\xFF'));

    std::map<std::string, std::size_t> entries;
    for (const auto& [path, stream] : streams) {
      entries[path] = entry_for(path);
      if (stream.size() < small_limit) place(entries[path], small_.store(stream), stream.size());
    }
    std::string head("\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1");
    const std::uint32_t directory = large_.store(directory_);
    put(head, 60, bytes_for(large_.store(small_.table)));
    place(0, large_.store(small_.bytes), small_.bytes.size());
    for (const auto& [path, stream] : streams)
      if (stream.size() >= small_limit) place(entries[path], large_.store(stream), stream.size());
    put(large_.bytes, directory * sector_, directory_);
    put(large_.bytes, 0, large_.table);

    put(head, 30, bytes_for(shift_));
    put(head, 44, number(tables_) + bytes_for(directory));
    put(head, 56, bytes_for(small_limit));
    list_tables(head);
    head.resize(sector_);
    return head + large_.bytes;
  }

 private:
  struct tsectors {
    std::size_t size;
    std::string bytes, table;

    std::uint32_t store(const std::string& stream) {
      const auto first = static_cast<std::uint32_t>(bytes.size() / size);
      for (std::size_t at = 0; at < stream.size(); at += size)
        table += at + size < stream.size() ? number(table.size() / 4 + 1) : bytes_for(chain_end);
      bytes += stream;
      bytes.resize(table.size() / 4 * size);
      return stream.empty() ? chain_end : first;
    }
  };

  static std::string number(std::size_t value) { return bytes_for(static_cast<std::uint32_t>(value)); }

  static std::string new_entry(const std::string& name) {
    std::string entry = utf16(name);
    put(entry, 64, bytes_for(static_cast<std::uint16_t>(entry.size() + 2)));
    put(entry, 68, std::string(12, '\xFF'));
    entry.resize(128);
    return entry;
  }

  // The newest is its folder's child, and has the one before it to the left or to the right.
  std::size_t entry_for(const std::string& path) {
    if (const auto known = numbers_.find(path); known != numbers_.end()) return known->second;
    const std::size_t slash = path.rfind('/'), folder = slash == path.npos ? 0 : entry_for(path.substr(0, slash));
    const std::size_t entry = numbers_[path] = directory_.size() / 128;
    directory_ += new_entry(path.substr(slash + 1));
    put(directory_, entry * 128 + 68 + entry % 2 * 4, directory_.substr(folder * 128 + 76, 4));
    put(directory_, folder * 128 + 76, number(entry));
    return entry;
  }

  void place(std::size_t entry, std::uint32_t first, std::size_t size) {
    put(directory_, entry * 128 + 116, bytes_for(first) + number(size));
  }

  void list_tables(std::string& head) {
    const std::size_t in_a_list = sector_ / 4 - 1;
    put(head, 68, number(tables_ > 109 ? tables_ : chain_end));
    for (std::size_t table = 0; table < std::min<std::size_t>(tables_, 109); ++table)
      put(head, 76 + 4 * table, number(table));
    for (std::size_t i = 0; i + 109 < tables_; ++i) {
      const std::size_t list = tables_ + i / in_a_list;
      put(large_.bytes, list * sector_ + i % in_a_list * 4, number(i + 109));
      put(large_.bytes, list * sector_ + in_a_list * 4, number(list + 1));
    }
  }

  std::uint16_t shift_;
  std::size_t tables_ = 0, sector_ = std::size_t{1} << shift_;
  tsectors large_{sector_}, small_{64};
  std::string directory_ = new_entry("Root Entry");
  std::map<std::string, std::size_t> numbers_;
};

}  // namespace kv::dgn
