#include "platform/files/file_replacement.hpp"

#include "platform/base/faults.hpp"
#include "platform/files/file_results.hpp"
#include "platform/files/inside/file_locks.hpp"
#include "platform/files/inside/file_servers.hpp"
#include "platform/files/inside/renaming.hpp"
#include "platform/files/inside/temporary_names.hpp"
#include "platform/files/links.hpp"

#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <sys/stat.h>
#include <system_error>
#include <unistd.h>

namespace kv {
namespace {

// The file that a name stands for behind its symbolic links; it need not exist.
tpath linked_file(tpath path) {
  for (int links = 0; links < 40; ++links) {
    std::error_code no_link;
    auto next = std::filesystem::read_symlink(path.native(), no_link);
    if (no_link) break;
    path = tpath(next.is_absolute() ? next.native() : (path.folder() / next.native()).native());
  }
  return path;
}

// A new name in a folder is safe only when the folder has been written too.
int flush_folder(const tpath& folder) {
  int handle = ::open(folder.empty() ? "." : folder.native().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (handle < 0) return 0;
  int result = fsync(handle) == 0 || errno == EINVAL ? 0 : file_result(errno);
  ::close(handle);
  return result;
}

// As far as we may, the owner and permissions of the older version.
void take_rights(int handle, const struct stat& older) {
  mode_t mode = older.st_mode & 07777;
  // A group that isn't the old one may do no more than everybody.
  if (fchown(handle, older.st_uid, older.st_gid) != 0 && fchown(handle, uid_t(-1), older.st_gid) != 0)
    mode = (mode & 0707) | ((mode & 07) << 3);
  fchmod(handle, mode);
}

}  // namespace

struct tfile_replacement::tstate {
  tpath real;    // the target, behind its links when they are followed
  tpath beside;  // what goes at the end: the new version until it stands in place, then an old one that made room
  tfile old, next;
  const tright right;
  const bool replaces_link;
  bool replaces = replaces_link;

  tstate(const tpath& target, tlinks links, tright by = tright::file)
      : real(links == tlinks::followed ? linked_file(target) : target),
        next(target),
        right(by),
        replaces_link(links == tlinks::replaced && is_link(target)) {}

  // Keeps the old file from others until it is replaced. What a link leads to is only read.
  int hold_old(int patience) {
    std::error_code unknown;
    if (replaces_link) {
      if (std::filesystem::is_regular_file(real.native(), unknown)) old.open(real, topen::read_held);
      return 0;
    }
    const int held = old.open(real, right == tright::folder ? topen::replace : topen::read_write, patience);
    replaces = held == 0;
    return held == fault::file_missing ? 0 : held;
  }

  int make_next(const tfile& model) {
    clear_temporary_files(real.folder());
    int handle;
    int number = 0;
    do {
      beside = temporary_name(real.folder(), number++);
      handle = ::open(beside.native().c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, model.is_open() ? 0600 : 0666);
    } while (handle < 0 && (errno == EEXIST || errno == EINTR));
    if (handle < 0) {
      beside = {};
      return name_result(errno);
    }
    lock_handle(handle, LOCK_EX, 0);
    next.adopt(handle);
    struct stat rights;
    if (!model.is_open() || fstat(model.handle(), &rights) != 0) return 0;
    // One that isn't the older version may be write-protected, or a program.
    if (&model != &old || replaces_link) rights.st_mode = (rights.st_mode & 0666) | S_IWUSR;
    take_rights(handle, rights);
    return 0;
  }

  void drop_beside() {
    if (!beside.empty()) erase_held(beside, -1);
    beside = {};
  }

  void drop_next() {
    if (!beside.empty()) next.close();
    drop_beside();
  }

  int put_in_place() {
    if (replaces && keeps_open_files(real.folder())) return replace_on_server();
    if (replaces && server_of(old.handle()) == tserver::nfs) return replace_on_nfs();
    const int failed = replaces ? rename_over(beside, real) : rename_to_free_name(beside, real);
    if (failed == 0) beside = {};
    return failed;
  }

  // NFS takes the name from an open file before it gives it to another one. Whoever is killed in between leaves the new
  // version under a name that nobody clears away.
  int replace_on_nfs() {
    if (const int failed = rename_to_spare_name(beside, real)) return failed;
    const int failed = rename_over(beside, real);
    if (failed != 0 && leads_to(real, old.handle())) return failed;
    beside = {};
    return failed == 0 || leads_to(real, next.handle()) ? 0 : fault::both_versions_beside;
  }

  // The old version makes room. Wherever this ends, the folder has a whole version under a name that nobody clears
  // away.
  int replace_on_server() {
    if (swap_names(beside, real) == 0) return 0;
    if (const int failed = rename_to_spare_name(beside, real)) return failed;
    tpath older = real;
    int failed = rename_to_spare_name(older, real);
    if (failed == 0) {
      failed = rename_to_free_name(beside, real);
      if (failed == 0) beside = older;
      if (failed == 0 || rename_to_free_name(older, real) == 0) return failed;
    } else if (leads_to(real, old.handle())) {
      return failed;
    }
    beside = {};
    return fault::both_versions_beside;
  }

  void begin(int patience, const tfile& model) {
    int failed = hold_old(patience);
    if (failed == 0) failed = make_next(model);
    if (failed != 0) next.fail(failed);
  }
};

tfile_replacement::tfile_replacement(const tpath& target, tlinks links, int patience)
    : state_(std::make_unique<tstate>(target, links)) {
  state_->begin(patience, state_->old);
}

tfile_replacement::tfile_replacement(const tpath& target, tright right, int patience)
    : state_(std::make_unique<tstate>(target, tlinks::replaced, right)) {
  state_->begin(patience, state_->old);
}

tfile_replacement::tfile_replacement(const tpath& target, const tfile& original)
    : state_(std::make_unique<tstate>(target, tlinks::replaced)) {
  state_->begin(0, original.is_open() ? original : state_->old);
}

tfile_replacement::~tfile_replacement() { state_->drop_next(); }

int tfile_replacement::result() const { return state_->next.result(); }
tfile& tfile_replacement::file() { return state_->next; }
tfile& tfile_replacement::old_file() { return state_->old; }

int tfile_replacement::commit() {
  tfile& next = state_->next;
  if (next.flush() != 0 || state_->beside.empty()) return next.result();
  if (const int failed = state_->put_in_place()) return next.fail(failed);
  state_->old.close();
  int flushed = flush_folder(state_->real.folder());
  state_->drop_beside();
  return flushed != 0 ? next.fail(flushed) : 0;
}

}  // namespace kv
