#include "platform/ports/tcp_port.hpp"

#include "platform/ports/handle.hpp"
#include "platform/ports/telnet.hpp"

#include <arpa/inet.h>
#include <cerrno>
#include <linux/sockios.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <thread>

namespace kv {
namespace {

using tclock = std::chrono::steady_clock;

// The system would take megabytes, and go on sending them long after a pause.
constexpr std::size_t most_waiting = 4096;

class ttcp_port : public tport {
 public:
  explicit ttcp_port(const ttcp_peer& peer)
      : handle_(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0), ECONNRESET),
        peer_(peer),
        give_up_(tclock::now() + peer.connect_limit) {
    if (failure() == 0) start_connecting();
  }

  ~ttcp_port() override {
    if (!connected_) return;
    ttcp_port::purge();
    if (drained_ && failure() == 0) std::this_thread::sleep_until(*drained_);
    drop_input();  // closing with bytes unread resets the connection
    shutdown(handle_.descriptor(), SHUT_RDWR);
  }

  int failure() const override { return handle_.failure(); }

  bool ready() override {
    if (!connected_ && failure() == 0) follow_connecting();
    if (connected_ && drained_) {
      drop_input();
      if (tclock::now() >= *drained_) drained_.reset();
    }
    return connected_ && !drained_ && failure() == 0;
  }

  void begin(tport_use) override {
    if (connected_) drop_input();
    drain();
  }

  void purge() override {
    if (failure() != 0) return;
    if (peer_holds_back()) return break_off();
    if (!peer_.line) return;
    send(purge_command());
    drain();
  }

  std::size_t write(std::string_view bytes) override {
    if (waiting() >= most_waiting) return 0;
    send(peer_.line ? telnet_data(bytes) : std::string(bytes));
    return bytes.size();
  }

  std::size_t waiting() override {
    send({});
    return unsent_.size() + handle_.output_queue();
  }

  bool all_gone() override { return waiting() == 0 && (failure() == 0 || handle_.ended_in_order()); }

  std::string read() override { return peer_.line ? telnet_.data_of(handle_.read()) : handle_.read(); }

 private:
  void set_option(int level, int name, int value) {
    setsockopt(handle_.descriptor(), level, name, &value, sizeof value);
  }

  void start_connecting() {
    sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(peer_.port)};
    if (inet_pton(AF_INET, peer_.address.c_str(), &address.sin_addr) != 1) return handle_.fail(EINVAL);
    set_option(IPPROTO_TCP, TCP_NODELAY, 1);
    // A server that was switched off closes nothing.
    set_option(SOL_SOCKET, SO_KEEPALIVE, 1);
    set_option(IPPROTO_TCP, TCP_KEEPIDLE, 30);
    set_option(IPPROTO_TCP, TCP_KEEPINTVL, 10);
    if (connect(handle_.descriptor(), reinterpret_cast<sockaddr*>(&address), sizeof address) != 0 &&
        errno != EINPROGRESS)
      handle_.fail(errno);
  }

  void follow_connecting() {
    pollfd answer{.fd = handle_.descriptor(), .events = POLLOUT};
    if (poll(&answer, 1, 0) <= 0) {
      if (tclock::now() >= give_up_) handle_.fail(ETIMEDOUT);
      return;
    }
    int error = 0;
    socklen_t size = sizeof error;
    handle_.succeeded(getsockopt(handle_.descriptor(), SOL_SOCKET, SO_ERROR, &error, &size));
    handle_.fail(error);
    connected_ = failure() == 0;
    if (!connected_) return;
    if (peer_.line)
      for (const std::string& command : com_port_commands(*peer_.line)) send(command);
    if (peer_.line || drained_) drain();
  }

  void send(std::string_view bytes) {
    unsent_ += bytes;
    if (unsent_.empty() || failure() != 0) return;
    unsent_.erase(0, handle_.moved(::send(handle_.descriptor(), unsent_.data(), unsent_.size(), MSG_NOSIGNAL)));
  }

  void drain() { drained_ = tclock::now() + peer_.drain_time; }
  void drop_input() { ttcp_port::read(); }

  bool peer_holds_back() {
    int not_sent = 0;
    ioctl(handle_.descriptor(), SIOCOUTQNSD, &not_sent);
    return not_sent > 0 || !unsent_.empty();
  }

  // Nothing else takes bytes out of a socket again, and they would reach the machine before its next program.
  void break_off() {
    const linger at_once{.l_onoff = 1, .l_linger = 0};
    setsockopt(handle_.descriptor(), SOL_SOCKET, SO_LINGER, &at_once, sizeof at_once);
    handle_.fail(ECONNABORTED);
    handle_.close();
  }

  tport_handle handle_;
  const ttcp_peer peer_;
  const tclock::time_point give_up_;
  bool connected_ = false;
  std::optional<tclock::time_point> drained_;  // until then all that comes is dropped
  std::string unsent_;
  ttelnet_reader telnet_;
};

}  // namespace

std::unique_ptr<tport> open_tcp_port(const ttcp_peer& peer) { return std::make_unique<ttcp_port>(peer); }

}  // namespace kv
