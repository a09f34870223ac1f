#include "platform/files/file_results.hpp"

#include "platform/base/faults.hpp"

#include <cerrno>

namespace kv {

int file_result(int errno_value) {
  switch (errno_value) {
    case 0:
      return 0;
    case ENOENT:
      return fault::file_missing;
    case ENOTDIR:
    case ELOOP:
      return fault::bad_path;
    case EMFILE:
    case ENFILE:
      return fault::too_many_open_files;
    case EACCES:
    case EPERM:
    case EROFS:
    case EISDIR:
    case EWOULDBLOCK:
      return fault::access_denied;
    case ENOMEM:
    case ENOBUFS:
      return fault::no_memory;
    case ENODEV:
    case ENXIO:
    case ENOMEDIUM:
    case ESTALE:
    case ETIMEDOUT:
    case ENOTCONN:
    case ECONNRESET:
    case EHOSTDOWN:
    case EHOSTUNREACH:
    case ENETDOWN:
    case ENETUNREACH:
      return fault::drive_not_ready;
    case EBUSY:
    case ETXTBSY:
      return fault::file_in_use;
    case EEXIST:
    case ENOTEMPTY:
      return fault::file_exists;
    case ENOSPC:
    case EDQUOT:
    case EFBIG:
      return fault::disk_full;
    case EBADF:
      return fault::file_not_open;
    case ENAMETOOLONG:
    case EILSEQ:
      return fault::bad_file_name;
    default:
      return fault::read_or_write_failed;
  }
}

int name_result(int errno_value) { return file_result(errno_value == EINVAL ? EILSEQ : errno_value); }

}  // namespace kv
