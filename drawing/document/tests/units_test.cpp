#include "drawing/document/units.hpp"

#include "common/geometry/scalar.hpp"

#include <gtest/gtest.h>

namespace kv {
namespace {

TEST(Units, ConvertWhatTheOperatorTypes) {
  tunits units;
  EXPECT_EQ(units.length_from_user(7), 7);
  units.linear = tl_inch;
  units.angular = ta_grad;
  units.speed = tv_foot;
  EXPECT_EQ(units.length_from_user(1), 25.4);
  EXPECT_DOUBLE_EQ(units.angle_to_user(pi), 200);
  EXPECT_DOUBLE_EQ(units.speed_to_user(3.048), 10);
}

TEST(Units, AreNamedInTheOperatorsLanguage) {
  tunits units;
  units.set_unit_names({.millimetre = "mm",
                        .inch = "pol",
                        .foot = "pe",
                        .metre = "m",
                        .degree = "graus",
                        .radian = "rad",
                        .grad = "gra",
                        .per_time = "min",
                        .per_turn = "rot"});
  EXPECT_EQ(units.linear_unit_name(), "(mm)");
  EXPECT_EQ(units.linear_unit_name_2(), "(mm/min)");
  units.linear = tl_inch;
  units.angular = ta_rad;
  units.speed = tv_foot;
  EXPECT_EQ(units.angular_unit_name(), "(rad)");
  EXPECT_EQ(units.linear_unit_name_3(), "(pol/rot)");
  EXPECT_EQ(units.speed_unit_name(), "(pe/min)");
  EXPECT_EQ(units.feed_unit_name(), "(rad,pol)");
}

}  // namespace
}  // namespace kv
