#include "common/text/format.hpp"

#include "common/text/expression.hpp"
#include "common/text/numbers.hpp"
#include "tests/support/scratch.hpp"

#include <clocale>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <gtest/gtest.h>
#include <limits>
#include <locale>
#include <string>
#include <vector>

namespace kv {
namespace {

TEST(format, reals_are_rounded_half_away_from_zero) {
  struct {
    double x;
    int decimals;
    const char* text;
  } const cases[] = {
      {0.125, 2, "0.13"},
      {-0.125, 2, "-0.13"},
      {1.005, 2, "1.00"},  // held as 1.00499...
      {1.015, 2, "1.01"},  // held as 1.01499...
      {1.045, 2, "1.04"},  // held as 1.04499...
      {2.5, 0, "3"},
      {0.5, 0, "1"},
      {0.05, 0, "0"},
      {999.9996, 3, "1000.000"},
      {99.5, 0, "100"},
      {0.0078125, 6, "0.007813"},
      {12, 3, "12.000"},
      {-0.0004, 3, "0.000"},
      {-0.0, 2, "0.00"},
      {-1e-300, 1, "0.0"},
      {1234567890.0625, 3, "1234567890.063"},
      {9007199254740993.0, 1, "9007199254740992.0"},
      {1e20, 2, "100000000000000000000.00"},
      {0.1, 12, "0.100000000000"},
      {0.1, 20, "0.10000000000000000600"},
      {std::nan(""), 2, "NAN"},
      {std::numeric_limits<double>::infinity(), 2, "INF"},
      {-std::numeric_limits<double>::infinity(), 2, "-INF"},
  };
  for (const auto& c : cases) EXPECT_EQ(real_to_str(c.x, c.decimals), c.text);
}

TEST(format, the_neighbour_of_a_half_falls_to_its_own_side) {
  for (int decimals = 0; decimals <= 12; ++decimals)
    for (int whole : {0, 1, 7, 12345, 9999999}) {
      const double half = (whole + 0.5) / std::pow(2, decimals);  // exact, with a 5 behind the last decimal
      EXPECT_NE(real_to_str(std::nextafter(half, 0), decimals), real_to_str(half, decimals)) << half;
    }
}

TEST(format, whole_steps_of_the_last_decimal_come_back_as_typed) {
  for (std::int64_t steps = 0; steps < 3000000; steps += 37) {
    const std::string digits = int_to_str(steps + 1000);
    const std::string text = digits.substr(0, digits.size() - 3) + "." + digits.substr(digits.size() - 3);
    ASSERT_EQ(real_to_str(static_cast<double>(steps + 1000) / 1000, 3), text);
  }
}

TEST(format, whole_numbers) {
  EXPECT_EQ(int_to_str(std::numeric_limits<std::int64_t>::min()), "-9223372036854775808");
  EXPECT_EQ(int_to_str(0), "0");
  EXPECT_EQ(int_to_hex(255, 4), "00FF");
  EXPECT_EQ(int_to_hex(0xABCDE, 4), "ABCDE");
}

TEST(format, inch_sizes) {
  struct {
    double inches;
    const char* text;
  } const cases[] = {{0.1221, "#4"},    {0.19, "#10"},   {0.375, "3/8\""}, {0.5, "1/2\""},
                     {1.25, "1 1/4\""}, {0.99, "1/1\""}, {2, "2\""},       {0.03125, "1/32\""}};
  for (const auto& c : cases) EXPECT_EQ(inch_size_text(c.inches), c.text);
}

TEST(format, columns_are_filled_between_two_texts) {
  EXPECT_EQ(pad_between("X", "12", 6), "X   12");
  EXPECT_EQ(pad_between("X", "12", 2), "X12");
  EXPECT_EQ(pad_between("", "1.5", 5), "  1.5");
}

TEST(format, editing_leaves_accented_letters_alone) {
  EXPECT_EQ(upper_str("fura\xE7\xE3o z"), "FURA\xE7\xE3O Z");
  EXPECT_EQ(lower_str("FURA\xC7\xC3O Z"), "fura\xC7\xC3o z");
  std::string text = "(a (b";
  replace_char(text, '(', '<');
  EXPECT_EQ(text, "<a <b");
  delete_char(text, '<');
  EXPECT_EQ(text, "a b");
  EXPECT_EQ(remove_blanks(" 1 000\t"), "1000\t");
  EXPECT_EQ(remove_tabs("\t1 000\t"), "1 000");
}

// From now on the process writes 1.5 as "1,5" and groups thousands, as the toolkit makes it on such a machine. False
// where no such locale can be made.
bool take_comma_locale(const tscratch& scratch) {
  const std::string folder = scratch.folder().native();
  scratch.file("comma.src", "LC_NUMERIC\ndecimal_point \",\"\nthousands_sep \".\"\ngrouping 3;3\nEND LC_NUMERIC\n");
  const std::string make = "localedef -c -i " + folder + "/comma.src " + folder + "/comma >" + folder + "/log 2>&1";
  [[maybe_unused]] const int warned = std::system(make.c_str());  // about the other categories
  setenv("LOCPATH", folder.c_str(), 1);
  if (!std::setlocale(LC_NUMERIC, "comma")) return false;
  std::locale::global(std::locale(std::locale(), "comma", std::locale::numeric));
  std::setlocale(LC_NUMERIC, "comma");
  return *std::localeconv()->decimal_point == ',';
}

TEST(format, numbers_do_not_follow_the_locale) {
  const auto texts = [] {
    std::vector<std::string> list;
    for (double x : {0.0, 1.5, -0.125, 1234567.891, 1e15 + 0.5, 2.5e-7})
      for (int decimals : {0, 2, 3, 8}) list.push_back(real_to_str(x, decimals));
    for (const char* text : {"1.5", "1,5", "12345.678", "1.234.567", "2.5e3"}) {
      list.push_back(real_to_str(read_real(text).value_or(-1), 4));
      list.push_back(real_to_str(text_to_real(text).value_or(-1), 4));
    }
    list.push_back(int_to_str(1234567));
    return list;
  };
  constexpr int no_locale = 2;
  const std::vector<std::string> plain = texts();
  const tscratch scratch;
  tother_program other([&] {
    if (!take_comma_locale(scratch)) return no_locale;
    EXPECT_EQ(texts(), plain);
    return HasFailure() ? 1 : 0;
  });
  const int result = other.result();
  if (result == no_locale) GTEST_SKIP() << "no locale with a decimal comma can be made here";
  EXPECT_EQ(result, 0);
}

}  // namespace
}  // namespace kv
