#include "drawing/tests/scarce_memory.hpp"

#include <cstdlib>
#include <limits>
#include <new>

namespace {
constexpr std::size_t unlimited = std::numeric_limits<std::size_t>::max();
std::size_t largest = unlimited;
}  // namespace

void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
  return size <= largest ? std::malloc(size > 0 ? size : 1) : nullptr;
}
void* operator new(std::size_t size) {
  void* block = operator new(size, std::nothrow);
  if (!block) throw std::bad_alloc();
  return block;
}
void operator delete(void* block) noexcept { std::free(block); }
void operator delete(void* block, std::size_t) noexcept { std::free(block); }

namespace kv {
tscarce_memory::tscarce_memory(std::size_t largest_block) { largest = largest_block; }
tscarce_memory::~tscarce_memory() { largest = unlimited; }
}  // namespace kv
