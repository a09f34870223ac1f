#pragma once
// A groove and the blade in it, in the frame in which the blade points towards -y. Low and high mean x. The place of
// the blade is always the centre of its low corner; only its moves know which point is programmed.
#include "cam/lathe/frame/lathe_job.hpp"

namespace kv {

enum class tgroove_side { low, high };
constexpr tgroove_side other_side(tgroove_side side) {
  return side == tgroove_side::low ? tgroove_side::high : tgroove_side::low;
}

// Where the blade can go.
struct tgroove {
  tmoves path;                     // from high to low
  tmoves low_flank, high_flank;    // each from its outer end to the bottom; none where the groove is open
  tpoint bottom_low, bottom_high;  // the ends of the bottom
  double low = 0, high = 0;        // the extremes

  const tmoves& flank(tgroove_side side) const { return side == tgroove_side::low ? low_flank : high_flank; }
  const tpoint& bottom(tgroove_side side) const { return side == tgroove_side::low ? bottom_low : bottom_high; }
  double extreme(tgroove_side side) const { return side == tgroove_side::low ? low : high; }
  tpoint middle() const { return middle_of(bottom_low, bottom_high); }
  // The flank, and on along the bottom up to a point of it.
  tmoves way_down(tgroove_side side, const tpoint& stop) const;
  // The lowest height at which the blade passes from one column to another.
  double floor_between(double a, double b) const;
  bool has_ridge() const;
};
// Of the path of one corner's centre, from high to low; `flat` lies between the two centres.
tgroove analyse_groove_profile(const tmoves& profile, double flat);

class tblade {
 public:
  explicit tblade(const tlathe_params& parameters);

  const tlathe_params& p;
  const double radius, flat;
  const tgroove_side reference;  // the programmed corner; low for the middle
  double safety = 0;             // the height of the blade above the stock
  tlathe_path path;

  const tpoint& place() const { return place_; }
  tgroove_side last_side() const { return last_side_; }
  // With the register of a corner. The first only places the blade.
  void move(const tpoint& to, tgroove_side corner, float feed);
  // Up to a height, which may lean by a way in x, and across to a column; over the stock where the groove is in the
  // way.
  void travel(const tgroove& groove, double x, double height, tgroove_side corner, double lean = 0);
  // The same, and down to a point at the frontal feed; nothing when it is there.
  void approach(const tgroove& groove, const tpoint& point, double height, tgroove_side corner, double lean = 0);
  // From where it stands.
  void follow(const tmoves& stretch, tgroove_side corner, float feed);
  // Over the stock to the start of a stretch, and along it.
  void pass(const tgroove& groove, const tmoves& stretch, tgroove_side corner, float feed);

 private:
  tpoint programmed_offset(tgroove_side corner) const;

  tpoint place_;
  tgroove_side last_side_;
};

// The strategies. `profile` is the path of one corner's centre that the groove was made from.
void groove_frontal(tblade& blade, const tgroove& groove);
void groove_lateral(tblade& blade, const tgroove& groove);
void groove_side_parallel(tblade& blade, const tgroove& groove);
void groove_pendulum(tblade& blade, const tmoves& profile, const tgroove& groove, const tgroove* finish);

// Whether the ends of a path beside a profile with two walls would be too close for the blade.
bool is_too_narrow(const tmoves& profile, double distance, double flat);

}  // namespace kv
