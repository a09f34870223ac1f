#pragma once
// The versions of the format that are read, in their order.

namespace kv::dwg {

enum tversion {
  r13 = 13,
  r14 = 14,
  r2000 = 2000,
  r2004 = 2004,
  r2007 = 2007,
  r2010 = 2010,
  r2013 = 2013,
  r2018 = 2018
};

}  // namespace kv::dwg
