#pragma once
// Gives the records of a kind of machine their meaning: it plans the moves that the machine makes of each, those that
// stand in no file as well. The player asks for the next record when all that was planned is done.
#include "shell/simulator/player/played_records.hpp"
#include "shell/simulator/player/player.hpp"

#include <deque>
#include <functional>
#include <memory>
#include <variant>

namespace kv {

// What the player shares with its interpreter.
struct tplay {
  tplayed_records& records;
  const tsimulation_options& options;
  std::vector<tspectator*> spectators;
  std::deque<std::variant<ttravel, std::function<void()>>> planned;
  treadout readout;
  std::optional<tmachine_stop> stop;

  template <class... Taken, class... Given>
  void tell(void (tspectator::*what)(Taken...), const Given&... values) {
    for (tspectator* spectator : spectators) (spectator->*what)(values...);
  }
};

class tinterpreter {
 public:
  explicit tinterpreter(tplay& of) : play(of) {}
  virtual ~tinterpreter() = default;

  virtual void interpret(const telement& record) = 0;
  virtual void end_program() = 0;

 protected:
  static constexpr double same_place = 0.0005;
  static constexpr double most_passes = 10000;

  // The move that follows, and its twin, past a stop point of the path; empty records where there is none.
  std::pair<telement, telement> look_ahead(bool twins = false);
  void announce(tstop_reason reason, double angle = 0) { play.stop = tmachine_stop{reason, angle}; }

  tplay& play;
};

std::unique_ptr<tinterpreter> make_milling_interpreter(tplay&);
std::unique_ptr<tinterpreter> make_wire_interpreter(tplay&);
std::unique_ptr<tinterpreter> make_lathe_interpreter(tplay&);

}  // namespace kv
