#pragma once
// The way of the tool over upright passes: along one, along the wall to the next, and lifted where none is beside it.
#include "cam/milling/pockets/pass_lines.hpp"
#include "cam/paths/walls.hpp"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <set>
#include <vector>

namespace kv {

// Whether the tool may go down on the first pass, or comes to its end from where it has gone down beside the part.
enum class tway_in { on_pass, from_beside };

class tpass_linking {
 public:
  // `link_feed` is the feed code along the walls and on the first pass.
  tpass_linking(const std::vector<tloop>& loops, std::vector<tpass_end> ends, float link_feed);

  // The pass of a line that lies next to the point; false when the line has none.
  bool cut_first_pass(int line, const tpoint& start, tway_in way_in);
  // All others, at first towards higher (1) or lower (-1) lines.
  void cut_other_passes(int direction);
  // The last straight move goes on to the nearest of the outlines, unless it has ended at an island or would come
  // nearer to one than `room`.
  void run_out_to(const std::vector<tloop>& outlines, const twalls& islands, double room);
  // Once around every loop, from where the tool has been on it last.
  void cut_laps(std::uint8_t comp_register);

  tmoves path;

 private:
  std::optional<std::size_t> free_neighbour(int& direction, bool& forwards) const;
  std::optional<std::size_t> next_start();
  void follow_wall(std::size_t to, bool forwards);
  void use_pass(std::size_t from);
  void move_to(const tpoint& point, float feed);

  const std::vector<tloop>& loops_;
  std::vector<tpass_end> ends_;
  float link_feed_;
  std::vector<bool> used_;
  std::set<std::size_t> borders_;  // used ends that may still have a free neighbour
  std::vector<double> last_places_;
  std::size_t current_ = 0, first_free_ = 0;
  tpoint cursor_;
};

}  // namespace kv
