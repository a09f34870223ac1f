#include "common/text/numbers.hpp"

#include <gtest/gtest.h>

namespace kv {
namespace {

TEST(numbers, reals_of_files) {
  struct {
    const char* text;
    std::optional<double> value;
  } const cases[] = {
      {"12.5", 12.5}, {"  -12.5 ", -12.5}, {"+.5", 0.5}, {"5.", 5},   {"1.5E-3", 0.0015}, {"1e2", 100},
      {"", {}},       {"  ", {}},          {".", {}},    {"1,5", {}}, {"1.5x", {}},       {"+-1", {}},
      {"--1", {}},    {"1 2", {}},         {"inf", {}},  {"nan", {}}, {"1e999", {}},      {"0x10", {}},
  };
  for (const auto& c : cases) EXPECT_EQ(read_real(c.text), c.value) << c.text;
}

TEST(numbers, integers) {
  struct {
    const char* text;
    std::optional<std::int32_t> value;
  } const cases[] = {
      {"12", 12},
      {"  +12", 12},
      {"-2147483648", INT32_MIN},
      {"2147483647", INT32_MAX},
      {"$1F", 31},
      {"$1f", 31},
      {"-$10", -16},
      {"2147483648", {}},
      {"-2147483649", {}},
      {"4294967296", {}},
      {"", {}},
      {"-", {}},
      {"$", {}},
      {"12 ", {}},
      {"1.0", {}},
      {"--1", {}},
      {"1F", {}},
      {"$100000000", {}},
  };
  for (const auto& c : cases) EXPECT_EQ(text_to_int(c.text), c.value) << c.text;
}

}  // namespace
}  // namespace kv
