// What one command frees, the next one needs again. To hand it back to the system each time, page by page, takes longer
// than most work on it.
#include <malloc.h>

namespace {

constexpr int mega = 1024 * 1024;
[[maybe_unused]] const bool is_set = mallopt(M_TRIM_THRESHOLD, 128 * mega) != 0 &&
                                     mallopt(M_MMAP_THRESHOLD, 32 * mega) != 0 && mallopt(M_TOP_PAD, 4 * mega) != 0;

}  // namespace
