#include "companions/transfer/engine/receiver.hpp"
#include "companions/transfer/engine/sender.hpp"
#include "tests/support/scratch.hpp"

#include <csignal>
#include <sys/resource.h>

namespace kv {
namespace {

using namespace std::literals;
using enum ttape_code;

// A port with a queue, as a UART has it.
struct tstand_in : tport {
  int failure() const override { return lost; }
  bool ready() override { return true; }
  void begin(tport_use) override {}
  void purge() override { queue.clear(); }
  std::size_t write(std::string_view bytes) override {
    bytes = bytes.substr(0, 4096 - queue.size());
    queue += bytes;
    return bytes.size();
  }
  std::size_t waiting() override { return queue.size(); }
  bool all_gone() override { return queue.empty() && !shifting; }
  std::string read() override { return std::exchange(input, {}); }
  bool line_error() override { return damaged; }

  void let_go(std::size_t count) {
    sent += queue.substr(0, count);
    queue.erase(0, count);
  }

  std::string queue, sent, input;
  bool shifting = false, damaged = false;
  int lost = 0;
};

class transfer : public testing::Test {
 protected:
  ttransfer_state run(ttransfer& running) {
    for (int tick = 0; tick < 10'000 && !running.state().ended; ++tick) {
      port.let_go(576);
      running.step(port);
    }
    EXPECT_TRUE(running.state().ended);
    return running.state();
  }
  tsender sender(std::string_view program, ttransfer_mode mode = ttransfer_mode::serial, std::string_view label = {}) {
    return {folder.file("sent", program), settings, mode, label};
  }

  tscratch folder;
  tstand_in port;
  tperipheral_settings settings{.port = 1, .baud = 10};
};

TEST_F(transfer, sends_a_program_as_its_peripheral_wants_it) {
  const struct {
    tperipheral_settings settings;
    std::string program, sent;
    int error = 0;
  } cases[] = {
      {{}, "n1\x1A (\xE7)\r\n\x05\xFF", "n1 (\xE7)\r\n\x05\xFF"},
      {{.cr = false, .crlf_first = true}, "N1\r\nN2\r\n", "\r\nN1\nN2\n"},
      {{.crlf_first = true, .code = iso, .final_char = '%'}, "%\r\n\x05", "\r\n\xA5\x8D\x0A\x05%"},
      {{.code = eia}, "n3\r\n\x05", "\x45\x13\x80\x05"},
      {{}, "", ""},
      {{.final_char = 4}, "", "\x04"},
      {{.final_char = 4}, "A\xFEZ", "A\x04", 418},
      {{.code = eia, .final_char = 4}, "1(" + std::string(200'000, '1'), "\x01\x04", 418},
      {{.port = tcp_ip, .code = iso}, std::string(600, '0') + "!0", std::string(600, '0'), 418},
  };
  for (const auto& one : cases) {
    settings = one.settings;
    port = {};
    tsender sending = sender(one.program);
    const ttransfer_state end = run(sending);
    EXPECT_EQ(port.sent, one.sent);
    EXPECT_EQ(end.error, one.error);
    EXPECT_EQ(end.total, std::ssize(one.sent));
    EXPECT_EQ(end.done, end.total);
  }
}

TEST_F(transfer, punches_label_leader_program_and_trailer) {
  settings = {.port = 1, .crlf_first = true, .code = eia, .final_char = '%'};
  const std::string blank(157, 0);
  tsender sending = sender(
      "1\x05"
      "2\r\n",
      ttransfer_mode::tape, "A\xE9");
  EXPECT_EQ(run(sending).total, 7 + 157 + 42 + 157);
  EXPECT_EQ(port.sent, "\x79\x91\x91\x91\x79\x01\x01" + blank + "\x01" + std::string(39, 0) + "\x02\x80" + blank);

  port = {};
  settings.blank_cm = 0;
  tsender growing = sender(std::string(3000, 5), ttransfer_mode::tape, "A");
  run(growing);
  EXPECT_EQ(port.sent, std::string(39 * 3000, 0));
}

TEST_F(transfer, keeps_the_line_busy_waits_while_it_is_held_and_ends_with_the_last_bit) {
  std::string program;
  while (program.size() < 200'000) program += "N" + std::to_string(program.size()) + "\r\n";
  tsender sending = sender(program);
  port.shifting = true;
  sending.step(port);
  for (int tick = 0; port.sent.size() < program.size(); ++tick) {
    const bool cts = tick % 50 < 40;
    ASSERT_GE(port.queue.size(), std::min<std::size_t>(576, program.size() - port.sent.size()));
    if (cts) port.let_go(576);  // a tick at 115,200 bit/s
    sending.step(port);
    ASSERT_EQ(sending.state().held, !cts);
    ASSERT_EQ(sending.state().done, std::ssize(port.sent));
  }
  EXPECT_FALSE(sending.state().ended);
  port.shifting = false;
  EXPECT_EQ(run(sending).error, 0);
  EXPECT_EQ(port.sent, program);
}

TEST_F(transfer, hands_a_connection_512_bytes_a_tick) {
  settings.port = tcp_ip;
  tsender sending = sender(std::string(2000, 'X'));
  sending.step(port);
  sending.step(port);
  EXPECT_EQ(port.queue.size(), 1024u);
  EXPECT_EQ(sending.state().done, 1024);
}

TEST_F(transfer, stops_sending_at_a_line_error_or_a_lost_port) {
  tsender first = sender(std::string(9000, 'X'));
  first.step(port);
  port.damaged = true;
  first.step(port);
  EXPECT_EQ(run(first).error, 154);
  EXPECT_EQ(port.queue, "");

  port = {};
  tsender second = sender("N1");
  second.step(port);
  port.lost = EIO;
  second.step(port);
  EXPECT_EQ(run(second).system_error, EIO);
  EXPECT_EQ(tsender(folder / "none", settings, ttransfer_mode::serial).state().error, 2);
}

TEST_F(transfer, stores_whole_line_ends_however_the_bytes_come) {
  const struct {
    tperipheral_settings settings;
    std::string received, stored;
    bool ends = false;
    int error = 0;
  } cases[] = {
      {{}, "N10 G1\nN20\rN30\n\r", "N10 G1\r\nN20\r\nN30\r\n"},
      {{}, "N1\r%\rN2", "N1\r\n%\r\nN2"},
      {{}, "\0\0\x12%\n\r\rN1\t\xFF\n\n\nN2\r\n\r\n\x14\0"s, "%\r\nN1\t\xFF\r\nN2\r\n\r\n"},
      {{.final_char = 20}, "N1\r\x14N2", "N1\r\n", true},
      {{.code = iso, .final_char = '%'}, "\x4E\xB1\x8D\x0A\xA5\x4E", "N1\r\n", true},
      {{.code = eia, .final_char = '%'}, "\0\x45\x13\x80\x5B\x03"s, "N3\r\n", true},
      {{.code = eia}, "\x45\x03\x45", "N", true, 418},
  };
  for (const auto& one : cases)
    for (const std::size_t block : {1, 1000}) {
      treceiver receiving(folder.file("received", "old"), one.settings);
      for (std::size_t at = 0; at < one.received.size() && !receiving.state().ended; at += block) {
        port.input = one.received.substr(at, block);
        receiving.step(port);
      }
      EXPECT_EQ(receiving.state().ended, one.ends) << one.stored;
      if (!receiving.state().ended) receiving.stop(port);
      EXPECT_EQ(receiving.state().error, one.error);
      EXPECT_EQ(bytes_of(folder / "received"), one.stored);
    }
}

TEST_F(transfer, replaces_the_file_only_when_something_was_stored) {
  const tpath file = folder.file("received", "old");
  port.input = "\0\0"s;
  treceiver(file, settings).stop(port);
  EXPECT_EQ(bytes_of(file), "old");

  treceiver receiving(file, settings);
  for (int line = 0; line < 1000; ++line) port.input += "N\n";
  receiving.step(port);
  EXPECT_EQ(receiving.state().total, 4096);
  port.input = "garbage";
  port.damaged = true;
  EXPECT_EQ(run(receiving).error, 154);
  EXPECT_EQ(bytes_of(file).size(), 3000u);
  EXPECT_EQ(list_names(folder.folder(), "*").size(), 1u);
  EXPECT_EQ(treceiver(folder / "no/folder", settings).state().error, 2);
}

TEST_F(transfer, tells_of_a_full_disk_and_keeps_the_old_file) {
  const tpath file = folder.file("received", "old");
  tother_program with_little_room([&] {
    const rlimit little{100, 100};
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &little);
    treceiver receiving(file, {.final_char = '%'});
    port.input = std::string(500, 'X') + '%';
    return run(receiving).error;
  });
  EXPECT_EQ(with_little_room.result(), 101);
  EXPECT_EQ(bytes_of(file), "old");
}

}  // namespace
}  // namespace kv
