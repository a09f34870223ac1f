#include "cam/lathe/frame/lathe_job.hpp"
#include "common/faults.hpp"

#include <cmath>
#include <numbers>

namespace kv {

namespace {

constexpr int tool_does_not_face = 276;

// The moves are those of the nose centre until the end.
class tfacing {
 public:
  explicit tfacing(const tlathe_params& p) : p_(p) {}

  tmoves moves() {
    require(p_.pass_depth > 0, fault::value_out_of_range);
    require(tool_fits(), tool_does_not_face);
    const double total = std::abs(p_.limit.x - p_.start_x);
    const int passes = pass_count(std::ceil(total / p_.pass_depth - 0.0005));
    step_ = total / passes;
    for (int k = passes - 1; k > 0; --k) {
      cut(face_ + k * step_, p_.final_radius);
      retract();
    }
    if (has_corner_) cut_with_corner();
    else cut(face_, p_.final_radius);
    path_.rapid_to(*path_.position() + tpoint{p_.clearance, 0});
    shift_moves(path_.moves, tool_offset());
    return std::move(path_.moves);
  }

 private:
  bool is_axial_blade() const { return std::abs(std::sin(p_.tool_angle)) <= geo_tolerance; }

  bool tool_fits() const {
    if (p_.width != 0) return sign_tol(angle_between(p_.tool_angle, is_axial_blade() ? pi : -down_ * pi / 2)) == 0;
    if (has_corner_) return p_.orientation == (down_ > 0 ? 0 : 6);
    return p_.orientation == 0 || p_.orientation == 6 || p_.orientation == 7;
  }

  // From the centre of the corner that cuts to the point that is programmed.
  tpoint tool_offset() const {
    if (p_.width == 0) return p_.centred ? tpoint{} : r_ * orientation_vector(p_.orientation);
    const double from_left = p_.centred ? p_.width / 2.0 : p_.mirrored ? p_.width : 0;
    const tpoint tip{-r_, -down_ * r_};
    if (is_axial_blade()) return tip + tpoint{0, down_ > 0 ? from_left : from_left - p_.width};
    return tip + tpoint{down_ > 0 ? p_.width - from_left : from_left, 0};
  }

  // A nose larger than the clearance would stand in the stock.
  double outside() const { return p_.limit.y + down_ * (p_.clearance < r_ ? p_.clearance + r_ : p_.clearance); }

  void cut(double x, double to_y) {
    path_.rapid_to({x, outside()});
    path_.line_to({x, to_y}, lathe_feed::first);
  }

  void retract() { path_.rapid_to({path_.position()->x + step_, outside()}); }

  void cut_with_corner() {
    const double size = std::abs(p_.face_corner), rim = p_.initial_radius, slant = r_ / std::numbers::sqrt2;
    const bool round = p_.face_corner > 0;
    const tpoint below{face_, rim - down_ * (round ? size : size - (std::numbers::sqrt2 - 1) * r_)};
    cut(below.x, below.y);
    retract();
    cut(p_.start_x - size + (round ? 0 : slant), rim + down_ * (round ? r_ : slant));
    if (round)
      path_.add(arc_element({{p_.start_x - size, below.y}, down_ * pi / 2, 0, -down_ * (size + r_)}),
                lathe_feed::first);
    else path_.line_to(below, lathe_feed::first);
    path_.line_to({face_, p_.final_radius}, lathe_feed::first);
  }

  const tlathe_params& p_;
  const double r_ = p_.nose_radius, face_ = p_.start_x + r_;
  const double down_ = p_.initial_radius <= p_.final_radius ? -1 : 1;
  const bool has_corner_ = sign_tol(p_.face_corner) != 0;
  double step_ = 0;
  tlathe_path path_;
};

}  // namespace

tlathe_result lathe_facing(tdocument& drawing, const tlathe_params& parameters, std::string_view name) {
  return make_lathe_operation(drawing, parameters, name, [&] { return tlathe_product{tfacing(parameters).moves()}; });
}

}  // namespace kv
