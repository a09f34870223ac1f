#pragma once
// The way of the tool along the rings of a pocket, and from one to the next.
#include "cam/rings/rings.hpp"

#include <cstddef>
#include <optional>
#include <vector>

namespace kv {

class tring_linking {
 public:
  // Appends to the path.
  tring_linking(const trings& rings, const tassembly& assembly, tmoves& path);

  // From the point over the ring nearest to it to all that are linked with that one.
  void link_rings(const tpoint& start);
  // Once around the contour itself, and back to where the tool stood.
  void emit_finishing_pass(const tloop& contour);

  std::size_t rings_done() const;

 private:
  struct tcursor {
    tpoint point;
    std::optional<double> direction;
  };
  struct tentry {
    std::size_t ring = 0;
    double place = 0;
  };
  struct tchild : tentry {
    double on_parent = 0;
  };
  // A ring that the tool is on, or has left for one of its children.
  struct tvisit {
    tloop loop;
    std::vector<tchild> children;
    std::size_t next_child = 0;
    double reached = 0;
    float feed = 0;  // up to there
    tcursor left_at;
  };

  std::optional<tentry> nearest_ring(const std::vector<std::size_t>& rings) const;
  std::vector<tchild> children_of(std::size_t ring, const tloop& loop) const;
  void emit(const tentry& entry);
  bool link_next_ring();
  void lift_to(std::size_t done, std::size_t ring, bool& found);

  tvisit begin_visit(const tentry& entry);
  std::optional<tentry> walk_to_child(tvisit& visit);
  tloop emit_ring(const tentry& entry);
  std::optional<tentry> walk_to_linked_ring(std::size_t ring, const tloop& loop);

  tentry climb(tentry entry);
  void emit_ring_whole(const tentry& entry);

  tloop approach(const tentry& entry);
  tloop beside_corner(const tloop& contour);
  void run_along(const tloop& loop, double from, double to, const tmove_style& style);
  void add_link_move(const tcursor& to, const tmove_style& style);
  std::optional<tmoves> smooth_link(const tcursor& to) const;

  const trings& rings_;
  const tassembly& assembly_;
  tmoves& path_;
  std::vector<std::vector<std::size_t>> hanging_;  // on each ring
  std::vector<bool> done_;
  tcursor cursor_;
  bool entering_ = true;  // the tool cuts with its whole width
};

}  // namespace kv
