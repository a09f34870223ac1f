#include "common/records/comparison.hpp"

#include "common/records/lathe.hpp"
#include "common/records/milling.hpp"
#include "common/records/wire_edm.hpp"

#include <cmath>
#include <functional>
#include <gtest/gtest.h>
#include <vector>

namespace kv {
namespace {

struct tcase {
  const char* what;
  tmaq machine;
  telement record;
  std::function<void(telement&)> change;
};

template <class T>
std::function<void(telement&)> put(std::size_t at, T value) {
  return [=](telement& e) { e.put<T>(at, value); };
}

bool reads_alike(const tcase& c) {
  const telement header = ttext_record{.text = "Plate", .flag = sf_seq, .machine = c.machine}.record();
  telement changed = c.record;
  c.change(changed);
  EXPECT_NE(changed, c.record) << c.what;
  return read_alike(std::vector{header, c.record}, std::vector{header, changed});
}

telement cut() {
  telement e = segment_element({{0, 0}, {1000, 5}, 0});
  set_element_feed(e, 300);
  return e;
}

TEST(sequence_records, read_alike_with_other_marks_garbage_and_last_digits) {
  const telement arc = arc_element({{5, 5}, 0, 1, 10});
  const telement tool = tmilling_tool{.number = 3, .diameter = 10, .feed = 300, .colour = 2}.record();
  const tcase cases[]{
      {"selected", maq_fresa, cut(), select_element},
      {"colour", maq_fresa, cut(), put<std::uint8_t>(1, 9)},
      {"stamp", maq_erosao, cut(), put<std::uint16_t>(3, 77)},
      {"box", maq_torno, cut(), put<double>(7, 3)},
      {"rounded coordinate", maq_fresa, cut(), put<double>(76, 1000 + 4e-7)},
      {"rounded single", maq_fresa, cut(), put<float>(45, std::nextafter(300.0f, 301.0f))},
      {"rounded angle", maq_fresa, arc, put<double>(76, 1e-9)},
      {"tool colour", maq_fresa, tool, put<std::uint8_t>(77, 5)},
      {"behind a name", maq_fresa, ttext_record{.text = "Face"}.record(), put<std::uint8_t>(20, 'x')},
      {"value of a stop", maq_fresa, tmilling_command{.code = ff_para}.record(), put<float>(2, 8)},
      {"value of a wire that stays threaded", maq_erosao, twire_command{.code = ef_scfs}.record(), put<float>(2, 8)},
      {"value of a straight way", maq_torno, tlathe_command{.code = tf_pdir}.record(), put<float>(2, 8)},
      {"second value of a clearance", maq_erosao, twire_command{.code = ef_fol}.record(), put<float>(6, 8)},
      {"box of milled stock", maq_fresa, tstock_layer{.layer = 2}.record(), put<float>(13, 8)},
      {"sums", maq_fresa, toperation_end{}.record(), put<float>(57, 8)},
  };
  for (const tcase& c : cases) EXPECT_TRUE(reads_alike(c)) << c.what;
}

TEST(sequence_records, that_give_another_program_do_not_read_alike) {
  const tcase cases[]{
      {"coordinate", maq_fresa, cut(), put<double>(76, 1000.00001)},
      {"feed", maq_fresa, cut(), put<float>(45, 301)},
      {"offset register", maq_fresa, cut(), put<std::uint8_t>(39, 4)},
      {"technology", maq_erosao, cut(), put<std::uint16_t>(49, 4)},
      {"dwell", maq_torno, cut(), put<std::uint16_t>(51, 4)},
      {"lead", maq_erosao, cut(), [](telement& e) { set_element_flag(e, flag_joint); }},
      {"kind", maq_fresa, cut(), [](telement& e) { e.set_kind(accir); }},
      {"angle of a large arc", maq_fresa, arc_element({{0, 0}, 0, 1, 1000}), put<double>(76, 1e-8)},
      {"speed", maq_fresa, tmilling_tool{.speed_word = 6000}.record(), put<std::int16_t>(6, 9)},
      {"name", maq_fresa, ttext_record{.text = "Face"}.record(), put<std::uint8_t>(2, 'L')},
      {"table angle", maq_fresa, tmilling_command{.code = ff_prot}.record(), put<float>(2, 8)},
      {"value of an unknown command of a mill", maq_fresa, tmilling_command{.code = tfre_flag{99}}.record(),
       put<float>(2, 8)},
      {"second value of an unknown command of a wire machine", maq_erosao,
       twire_command{.code = tero_flag{99}}.record(), put<float>(6, 8)},
      {"third value of an unknown command of a lathe", maq_torno, tlathe_command{.code = ttor_flag{99}}.record(),
       put<float>(10, 8)},
      {"bar stop", maq_torno, tlathe_command{.code = tf_tope}.record(), put<float>(10, 8)},
      {"box of stock for a wire", maq_erosao, tstock_layer{.layer = 2}.record(), put<float>(13, 8)},
      {"taper", maq_erosao, twire_pass{}.record(), put<double>(66, 0.1)},
      {"hole bottom", maq_fresa, thole{}.record(), put<float>(44, -8)},
      {"own height", maq_fresa, tramp{}.record(), [](telement& e) { set_element_flag(e, flag_removal); }},
  };
  for (const tcase& c : cases) EXPECT_FALSE(reads_alike(c)) << c.what;
  EXPECT_FALSE(read_alike(std::vector{cut()}, std::vector{cut(), cut()}));
}

}  // namespace
}  // namespace kv
