#pragma once
// A job text played in a scene, without OpenGL.
#include "common/text/format.hpp"
#include "devtools/jobs/job_text.hpp"
#include "shell/simulator/pictures/scene.hpp"
#include "shell/simulator/player/player.hpp"
#include "tests/support/scratch.hpp"

namespace kv {

class tplayed_job : private tspectator {
 public:
  explicit tplayed_job(const std::vector<telement>& records, const tsimulation_options& options = {})
      : options_(options), player(written(records), options) {
    player.step_length = 3;
    player.start({this});
  }
  explicit tplayed_job(const std::string& job, const tsimulation_options& options = {})
      : tplayed_job(read_job(job), options) {}

  // To the end; the ends of all moves, "X Y Z" and "r" for a rapid one, and the numbers of the stops.
  std::string trace() {
    while (!player.at_end()) {
      player.tick();
      if (player.stop()) trace_ += "message " + int_to_str(static_cast<int>(player.stop()->reason)) + "; ";
    }
    return trace_;
  }

  // From the start to the end.
  std::unique_ptr<tscene> watch(const tcamera& camera) {
    auto scene = make_scene(player.machine(), {camera, stock_shapes(player.stock(), drawing), options_});
    player.start({scene.get()});
    trace();
    return scene;
  }

 private:
  tpath written(const std::vector<telement>& records) {
    return folder_.file("job.seq", {reinterpret_cast<const char*>(records.data()), records.size() * telement::size});
  }
  static std::string text(double value) {
    std::string digits = real_to_str(value, 3);
    digits.erase(digits.find_last_not_of('0') + 1);
    if (digits.back() == '.') digits.pop_back();
    return digits;
  }
  void sweep(const ttravel& motion, double, double to) override {
    const auto [x, y, z] = motion.way.end;
    if (to == 1) trace_ += text(x) + " " + text(y) + " " + text(z) + (motion.rapid() ? " r; " : "; ");
  }

  tscratch folder_;
  tsimulation_options options_;
  std::string trace_;

 public:
  tplayer player;
  tdocument drawing;
};

inline const std::string mill =
    "sequence machine=mill\nstock from=-20,-15,0 to=20,15,-10\n"
    "planes tool_change=0,90,100 approach=50 distance=2 retract=10\n";
inline const std::string wire = "sequence machine=wire\nstock from=-20,-15,0 to=20,15,10\n";
inline const std::string lathe =
    "sequence machine=lathe\nbar diameter=20 length=20 position=10\ntool_change x=50 y=40\n";

}  // namespace kv
