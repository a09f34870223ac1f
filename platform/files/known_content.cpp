#include "platform/files/known_content.hpp"

#include "platform/base/faults.hpp"
#include "platform/files/inside/file_servers.hpp"

#include <algorithm>
#include <functional>
#include <vector>

namespace kv {
namespace {

constexpr std::size_t block_size = 64 * 1024;

class tdigest {
 public:
  void add(std::string_view block) { value_ = value_ * 0x9E3779B97F4A7C15 + std::hash<std::string_view>()(block); }
  std::uint64_t value() const { return value_; }

 private:
  std::uint64_t value_ = 0;
};

std::uint64_t digest_of(tfile& file) {
  tdigest digest;
  std::vector<unsigned char> block(block_size);
  file.seek(0);
  while (const std::size_t count = file.read_some(block)) digest.add({reinterpret_cast<char*>(block.data()), count});
  return digest.value();
}

}  // namespace

void tknown_content::remember(tfile& file) {
  stamp_ = file.stamp();
  digest_ = digest_of(file);
}

void tknown_content::remember(std::string_view bytes) {
  tdigest digest;
  for (; !bytes.empty(); bytes.remove_prefix(std::min(bytes.size(), block_size)))
    digest.add(bytes.substr(0, block_size));
  stamp_ = {};
  digest_ = digest.value();
}

bool tknown_content::was_replaced_in(const tpath& path) const {
  // Of a name alone, a file server may tell what it was a moment ago.
  tfile file;
  const int failed = file.open(path, topen::read_held);
  // A Windows share refuses the name of a file that has replaced one which is still open here, as after a sleep.
  if (failed == fault::bad_file_name) return !list_names(path.folder(), path.name()).empty();
  if (failed != 0) return false;
  if (file.stamp() == stamp_ && !is_desktop_mount(path.folder())) return false;
  const tfile_stamp stamp = file.stamp();
  if (digest_of(file) != digest_) return file.result() == 0;
  stamp_ = stamp;
  return false;
}

}  // namespace kv
