#include "platform/base/peers.hpp"

#include "platform/base/stand_ins.hpp"
#include "platform/files/files.hpp"
#include "platform/files/user_folders.hpp"

#include <algorithm>
#include <array>
#include <cerrno>
#include <charconv>
#include <cstring>
#include <fcntl.h>
#include <span>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>
#include <utility>

namespace kv {
namespace {

// A message is one datagram: its kind, and for a file the path. Texts can be of any length and wait in a file.
constexpr std::size_t longest_message = 1 + 4096;

class thandle {
 public:
  explicit thandle(int number) : number_(number) {}
  thandle(thandle&& other) noexcept : number_(std::exchange(other.number_, -1)) {}
  ~thandle() {
    if (number_ >= 0) close(number_);
  }
  int number() const { return number_; }
  int release() { return std::exchange(number_, -1); }

 private:
  int number_;
};

thandle open_folder(const tpath& folder) {
  return thandle(open(folder.native().c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
}

// The address of a socket has room for little more than 100 bytes, which the folder alone may need.
sockaddr_un address_of(const thandle& folder, std::string_view name) {
  sockaddr_un address{};
  address.sun_family = AF_UNIX;
  std::string path = (tpath("/proc/self/fd/" + std::to_string(folder.number())) / name).native();
  std::copy_n(path.data(), std::min(path.size(), sizeof address.sun_path - 1), address.sun_path);
  return address;
}

// Connects or binds a socket; 0 or an errno value.
template <class T>
int with_address(T call, const thandle& socket, std::string_view name) {
  thandle folder = open_folder(runtime_folder());
  sockaddr_un address = address_of(folder, name);
  return call(socket.number(), reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0 ? 0 : errno;
}

thandle new_socket() { return thandle(socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0)); }

std::string socket_name(std::string_view window_class, int process) {
  return std::string(window_class) + "." + std::to_string(process);
}

// A socket that leads to the window, or none. What a dead program left is cleared away.
thandle reach(const std::string& name) {
  thandle socket = new_socket();
  int failed = with_address(connect, socket, name);
  if (failed == 0) return socket;
  if (failed == ECONNREFUSED) unlink((runtime_folder() / name).native().c_str());
  return thandle(-1);
}

thandle reach_any(std::string_view window_class) {
  for (const std::string& name : list_names(runtime_folder(), std::string(window_class) + ".*", tlisted::both)) {
    thandle socket = reach(name);
    if (socket.number() >= 0) return socket;
  }
  return thandle(-1);
}

bool send_message(const thandle& window, twindow_message::tkind kind, std::string_view text = {}) {
  std::string bytes(1, static_cast<char>(kind));
  bytes += text;
  return window.number() >= 0 && bytes.size() <= longest_message &&
         send(window.number(), bytes.data(), bytes.size(), MSG_NOSIGNAL) >= 0;
}

// What tells a running process from an earlier one of the same number; empty when it has ended.
std::string process_mark(int process) {
  std::string status;
  read_whole_file(tpath("/proc/" + std::to_string(process) + "/stat"), status);
  // The program's name comes second, in brackets, and may hold anything; the time of the start comes 20th after it.
  std::size_t at = status.rfind(')');
  if (at == status.npos || status.substr(at).starts_with(") Z")) return {};
  for (int field = 0; field < 20 && at != status.npos; ++field) at = status.find(' ', at + 1);
  return at == status.npos ? ""
                           : std::to_string(process) + "." + status.substr(at + 1, status.find(' ', at + 1) - at - 1);
}

constexpr std::string_view waiting_texts = "text.";

std::string waiting_text(std::string_view mark, std::string_view window_class) {
  return std::string(waiting_texts).append(mark).append(".").append(window_class);
}

// Texts that nobody came for.
void clear_waiting_texts(const tpath& folder) {
  for (const std::string& name : list_names(folder, std::string(waiting_texts) + "*")) {
    int process = 0;
    std::from_chars(name.data() + waiting_texts.size(), name.data() + name.size(), process);
    std::string mark = process_mark(process);
    if (mark.empty() || !name.starts_with(waiting_text(mark, ""))) erase_file(folder / name);
  }
}

// Takes the text out of its file while it is held, so that a newer one can't be lost.
std::optional<std::string> take_text(const tpath& place) {
  tfile file;
  if (place.empty() || file.open(place, topen::read_write, 1000) != 0) return {};
  std::string text(static_cast<std::size_t>(file.size()), '\0');
  int failed = file.read({reinterpret_cast<unsigned char*>(text.data()), text.size()});
  unlink(place.native().c_str());
  return failed == 0 ? std::optional(text) : std::nullopt;
}

// Who sent a message is told by the system, not by the sender.
bool is_own_user(msghdr& message) {
  ucred sender{};
  for (cmsghdr* part = CMSG_FIRSTHDR(&message); part; part = CMSG_NXTHDR(&message, part)) {
    if (part->cmsg_level != SOL_SOCKET || part->cmsg_type != SCM_CREDENTIALS) continue;
    std::memcpy(&sender, CMSG_DATA(part), sizeof sender);
    return sender.uid == getuid();
  }
  return false;
}

}  // namespace

bool window_exists(std::string_view window_class) { return reach_any(window_class).number() >= 0; }

bool bring_to_front(std::string_view window_class) {
  return send_message(reach_any(window_class), twindow_message::come_to_front);
}

bool open_in_window(std::string_view window_class, const tpath& file) {
  return send_message(reach_any(window_class), twindow_message::open_file, full_path(file).native());
}

bool hand_text(int process, std::string_view window_class, std::string_view text) {
  if (stand_ins().hand_text) {
    stand_ins().hand_text(text);
    return true;
  }
  tpath folder = runtime_folder();
  std::string mark = process_mark(process);
  if (folder.empty() || mark.empty()) return false;
  clear_waiting_texts(folder);
  if (replace_whole_file(folder / waiting_text(mark, window_class), text) != 0) return false;
  // Wakes the window. One that isn't there yet looks for its text when it comes.
  send_message(reach(socket_name(window_class, process)), twindow_message::take_text);
  return true;
}

twindow_address::twindow_address(std::string_view window_class) {
  tpath folder = runtime_folder();
  std::string name = socket_name(window_class, getpid());
  if (folder.empty() || reach(name).number() >= 0) return;
  thandle socket = new_socket();
  int on = 1;
  if (setsockopt(socket.number(), SOL_SOCKET, SO_PASSCRED, &on, sizeof on) != 0 ||
      with_address(bind, socket, name) != 0)
    return;
  socket_ = socket.release();
  place_ = folder / name;
  text_place_ = folder / waiting_text(process_mark(getpid()), window_class);
  send_message(reach(name), twindow_message::take_text);  // one may wait already
}

twindow_address::~twindow_address() {
  if (socket_ < 0) return;
  unlink(place_.native().c_str());
  close(socket_);
}

std::optional<twindow_message> twindow_address::next() {
  for (;;) {
    if (auto text = take_text(text_place_)) return twindow_message{twindow_message::take_text, *text};
    std::array<char, longest_message> bytes;
    alignas(cmsghdr) std::array<char, CMSG_SPACE(sizeof(ucred))> sender;
    iovec place{bytes.data(), bytes.size()};
    msghdr message{};
    message.msg_iov = &place;
    message.msg_iovlen = 1;
    message.msg_control = sender.data();
    message.msg_controllen = sender.size();
    ssize_t size = recvmsg(socket_, &message, MSG_CMSG_CLOEXEC);
    if (size < 0 && errno != EINTR) return {};
    if (size < 1 || !is_own_user(message)) continue;
    if (bytes[0] == twindow_message::come_to_front || bytes[0] == twindow_message::open_file)
      return twindow_message{twindow_message::tkind(bytes[0]),
                             std::string(&bytes[1], static_cast<std::size_t>(size - 1))};
  }
}

}  // namespace kv
