#pragma once
// Wire-EDM sequences at random, and what their drawing tells: the way of the wire on both contours.
#include "common/records/telement.hpp"

#include <random>
#include <vector>

namespace kv {

struct twire_job {
  std::vector<telement> records;
  // The moves of the programmed contour and, one by one, of the other one. The wire may move fast where their feed is
  // that of a rapid move.
  std::vector<telement> first, second;
  double height = 0, second_height = 0;  // of both contours
  bool has_edited_taper = false;         // the wire leans differently along it
};

// Profiles, pockets, two profiles and tapers in up to three passes, of which every second one runs back; with stops and
// dwells, ways between the contours, and later phases.
twire_job random_wire_job(std::mt19937& random);

}  // namespace kv
