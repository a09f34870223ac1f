#pragma once
// What a roughing clears: the room between the tool's path along the profile and the stock.
#include "cam/lathe/frame/lathe_job.hpp"

namespace kv {

// All but `turn` is in the frame of the passes: they run along x, and the tool comes from above.
struct troughing_region {
  double turn = 0;  // from the frame back to the drawing
  double way = -1;  // of the cuts along x
  tmoves part;      // with what leads from and to the stock, in the way of the cuts
  tmoves stock;     // from the end of the part back to its start
  tmoves finish;    // the finishing pass, if there is one
  double limit_height = 0;
};

// Whether the stock lies below the profile, as in a bore.
bool roughs_from_below(const tlathe_params& p, const tmoves& profile);

// Without a stock it is a bar.
troughing_region roughing_region(const tlathe_params& p, const tedge_angles& edges, tmoves profile,
                                 const tmoves& stock);

}  // namespace kv
