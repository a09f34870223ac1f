// Whatever a sequence file holds, a run ends with a program or a message number.
#include "tests/support/post_program.hpp"

#include <algorithm>
#include <cstdint>
#include <random>
#include <utility>

namespace kv {
namespace {

std::vector<telement> reference_job() { return read_job(bytes_of(tpath(KELVORANE_SOURCE "/samples/milling.job"))); }

void expect_an_end(const std::vector<telement>& records, std::mt19937& random) {
  auto one_of = [&](int n) { return std::to_string(random() % static_cast<unsigned>(n)); };
  for (auto [machine, last_option] : {std::pair{"post_mill_24", 124}, {"post_mill_04", 124}, {"post_mill_12", 123}}) {
    tpost_test test{.machine = machine, .controls = {{108, one_of(3)}, {109, one_of(2)}, {111, one_of(2)}}};
    for (int option = 120; option <= last_option; ++option) test.controls[option] = one_of(2);
    EXPECT_GE(test.run(records).error, 0);
  }
}

TEST(damaged_sequences, with_random_bytes) {
  std::mt19937 random(7);
  std::vector<telement> good = reference_job();
  for (int round = 0; round < 300; ++round) {
    std::vector<telement> records = good;
    for (int i = 0; i < 4; ++i)
      records[random() % records.size()].bytes[random() % telement::size] = static_cast<unsigned char>(random());
    expect_an_end(records, random);
  }
}

TEST(damaged_sequences, in_any_order) {
  std::mt19937 random(11);
  for (int round = 0; round < 200; ++round) {
    std::vector<telement> records = reference_job();
    std::shuffle(records.begin() + 1, records.end(), random);
    records.resize(1 + random() % records.size());
    expect_an_end(records, random);
  }
}

TEST(damaged_sequences, of_noise) {
  std::mt19937 random(13);
  for (int round = 0; round < 200; ++round) {
    std::vector<telement> records(1 + random() % 20);
    for (telement& record : records) {
      std::ranges::generate(record.bytes, [&] { return static_cast<unsigned char>(random()); });
      record.set_kind(static_cast<tipo_elem_traj>(random() % 43));
    }
    expect_an_end(records, random);
  }
}

}  // namespace
}  // namespace kv
