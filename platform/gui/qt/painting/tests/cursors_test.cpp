#include "platform/gui/qt/painting/cursors.hpp"

#include "tests/support/gui.hpp"

#include <QImage>
#include <QPixmap>

#include <gtest/gtest.h>

namespace kv {
namespace {

// The display takes the pixels of the picture and the hot spot as they are.
TEST(cursors, click_where_the_arms_of_the_cross_meet) {
  test_application();
  for (const double scale : {1.0, 1.5, 2.0}) {
    const QCursor cursor = find_cursor("cross circle", scale);
    const QImage picture = cursor.pixmap().toImage();
    EXPECT_EQ(picture.width(), 32 * scale);
    for (const QPoint way : {QPoint(6, 0), QPoint(-6, 0), QPoint(0, 6), QPoint(0, -6)})
      EXPECT_GT(qGray(picture.pixel(cursor.hotSpot() + way * scale)), 200) << scale;
  }
}

}  // namespace
}  // namespace kv
