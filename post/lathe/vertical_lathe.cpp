#include "post/lathe/vertical_lathe.hpp"

#include "common/geometry/scalar.hpp"
#include "common/text/expression.hpp"
#include "common/text/format.hpp"

#include <cmath>

namespace kv {
namespace {

constexpr int angle_field = 105, feed_field = 106;

double field_value(const tdialog& dialog, int id) {
  std::string text = dialog.text(id);
  std::optional<double> value = text_to_real(text);
  if (!value || remove_blanks(text).empty()) throw tpost_error{fault::value_out_of_range, id};
  return *value;
}

void load_fields(tdialog& dialog, const tregistry_key& key) {
  constexpr double first_angle = 18, first_feed = 5;
  dialog.set_text(angle_field, real_to_str(rad_to_deg(key.read_real("Angulo_Ref", deg_to_rad(first_angle))), 3));
  dialog.set_text(feed_field, real_to_str(key.read_real("Avanco_Esp", first_feed), 3));
}

void save_fields(const tdialog& dialog, tregistry_key& key) {
  if (auto angle = text_to_real(dialog.text(angle_field))) key.write_real("Angulo_Ref", deg_to_rad(*angle));
  if (auto feed = text_to_real(dialog.text(feed_field))) key.write_real("Avanco_Esp", *feed);
}

}  // namespace

tpost_controls vertical_lathe_controls() {
  return {.description = R"lines(group @special_feed
  edit 105 @reference_angle unit "(graus)|(degrees)|(grados)|(degrés)"
  edit 106 @feed unit "(mm/rot)|(mm/rev)|(mm/rev)|(mm/tr)"
)lines",
          .load = load_fields,
          .save = save_fields};
}

tvertical_feeds::tvertical_feeds(const tdialog& dialog)
    : reference_angle_(field_value(dialog, angle_field)), special_feed_(field_value(dialog, feed_field)) {}

float tvertical_feeds::rapid_feed(double direction, int speed) {
  constexpr double across = 350, along = 1000;  // mm/min
  if (speed <= 0) refuse(fault::value_out_of_range);
  return static_cast<float>((across + (along - across) * std::fabs(std::cos(direction))) / speed);
}

double tvertical_feeds::line_feed(const telement& line) const {
  bool is_special = std::fabs(rad_to_deg(line.segment().angle) - 90 - reference_angle_) < 1;
  return is_special ? static_cast<float>(special_feed_) : element_feed(line);
}

}  // namespace kv
