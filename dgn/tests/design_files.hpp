#pragma once
// Writes small DGN files of either version. Lengths are given in master units, of 1000 storage units each, and count
// from the global origin; angles are degrees.
#include "dgn/design.hpp"
#include "dgn/tests/compound_files.hpp"

#include <bit>
#include <cmath>
#include <numbers>

namespace kv::dgn {

// Elements as they follow each other in a file.
struct tpieces : std::vector<std::string> {
  friend tpieces operator+(tpieces first, const tpieces& more) {
    first.insert(first.end(), more.begin(), more.end());
    return first;
  }
};

struct tspline_parts {
  std::uint32_t order = 3;
  bool closed = false;
  tpoints poles;
  std::vector<double> knots, weights;
};

struct tdesign_writer {
  static constexpr double scale = 1000;
  int version = 8;
  bool three_d = false;
  tvector global_origin{};  // in storage units

  // What follows changes the first of the pieces.
  tpieces on_level(std::uint32_t level, tpieces pieces) const {
    if (version == 7) pieces[0][0] = static_cast<char>((pieces[0][0] & 0x80) | level);
    else put(pieces[0], 12, bytes_for(level));
    return pieces;
  }
  tpieces deleted(tpieces pieces) const {
    pieces[0][version == 7 ? 1 : 3] |= '\x80';
    return pieces;
  }
  tpieces invisible(tpieces pieces) const {
    pieces[0][40] |= '\x80';
    return pieces;
  }
  tpieces in_box(const tvector& low, const tvector& high, tpieces pieces) const {
    for (int axis = 0; axis < 3; ++axis) {
      const std::int64_t from = std::llround(stored(low)[axis]), to = std::llround(stored(high)[axis]);
      put(pieces[0], version == 7 ? 4 + 4 * axis : 56 + 8 * axis,
          version == 7 ? words(from ^ 1u << 31) : bytes_for(from));
      put(pieces[0], version == 7 ? 16 + 4 * axis : 80 + 8 * axis,
          version == 7 ? words(to ^ 1u << 31) : bytes_for(to - from));
    }
    return pieces;
  }

  tpieces line_between(const tvector& from, const tvector& to) const { return element(line, point(from) + point(to)); }

  tpieces row_of(int type, const tpoints& points) const {
    std::string data = bytes_for(std::uint64_t{points.size()}).substr(0, version == 7 ? 2 : 8);
    for (const tvector& each : points) data += point(each);
    return element(type, data);
  }

  // How the axes of an ellipse lie: turned about Z, or by a quaternion.
  std::string turned(double degrees) const {
    return three_d ? by_quaternion({std::cos(radians(degrees) / 2), 0, 0, -std::sin(radians(degrees) / 2)})
                   : angle(degrees);
  }
  std::string by_quaternion(const std::array<double, 4>& quaternion) const {
    return fractions({quaternion.begin(), quaternion.end()});
  }

  tpieces ellipse_about(const tvector& centre, double a, double b, const std::string& lie) const {
    return element(ellipse, axes_and_centre(centre, a, b, lie));
  }
  tpieces arc_about(const tvector& centre, double a, double b, const std::string& lie, double start,
                    double sweep) const {
    std::string swept = angle(version == 7 ? std::abs(sweep) : sweep);
    if (version == 7 && sweep < 0) swept[1] |= '\x80';
    return element(arc, angle(start) + swept + axes_and_centre(centre, a, b, lie));
  }

  tpieces group(int type, const tpieces& components) const {
    return with_components(element(type, std::string(8, '\0')), components);
  }

  tpieces spline_of(const tspline_parts& parts) const {
    const std::uint32_t kind = (parts.weights.empty() ? 0 : 0x40) | (parts.closed ? 0x80 : 0);
    const std::size_t width = version == 7 ? 2 : 4;
    auto field = [&](std::size_t value) { return bytes_for(value).substr(0, width); };
    const std::string flags = field((parts.order - 2) | (version == 7 ? kind : kind << 1));
    tpieces components = row_of(spline_poles, parts.poles);
    if (!parts.knots.empty()) components = numbers(spline_knots, parts.knots) + components;
    if (!parts.weights.empty()) components = components + numbers(spline_weights, parts.weights);
    return with_components(
        element(spline, std::string(4, '\0') + flags + field(parts.poles.size()) + field(parts.knots.size())),
        components);
  }

  tpieces definition(const std::string& name, const tvector& origin, const tpieces& components) const {
    return with_components(shared_cell(cell_definition, {.name = name, .origin = origin}), components);
  }
  // In a box that holds whatever a test draws.
  tpieces placed(const tshared_cell& cell) const {
    return in_box({-1e4, -1e4, -1e4}, {1e4, 1e4, 1e4}, shared_cell(placed_cell, cell));
  }

  std::string file(const tpieces& elements) const {
    if (version == 8) return tcompound_writer().file(streams(elements));
    std::string bytes = three_d ? "\xC8\x09\xFE\x02" : "\x08\x09\xFE\x02";
    put(bytes, 1112, words(10) + words(100));
    put(bytes, 1214, std::string(1, three_d ? 0x40 : 0));
    put(bytes, 1240, real(global_origin[0]) + real(global_origin[1]) + real(global_origin[2]));
    bytes.resize(1536);
    for (const std::string& each : elements) bytes += each;
    return bytes + "\xFF\xFF rubbish";
  }

  // --- V8 only

  tstreams streams(const tpieces& model, const tpieces& of_whole_file = {}) const {
    return {{"Dgn~H", file_head(8)},
            {"Dgn^Nm/$1", stream_of(of_whole_file)},
            {"Dgn-Md/#000000/Dgn~Mh", model_head(scale)},
            {"Dgn-Md/#000000/Dgn^G/$1", stream_of(model)}};
  }

  static std::string file_head(std::uint32_t number) {
    return std::string(20, '\0') + packed(std::string(0x114, '\0') + bytes_for(number) + bytes_for(5));
  }

  // The master unit is a millimetre, that of storage a metre.
  std::string model_head(double model_scale) const {
    std::string head;
    put(head, 4100 + 0x50, real(2000) + real(2));
    put(head, 4100 + 0x70, real(global_origin[0]) + real(global_origin[1]) + real(global_origin[2]));
    put(head, 4100 + 0xE0, real(1000 * model_scale) + real(3) + real(3));
    return packed(head);
  }

  static std::string stream_of(const tpieces& elements) {
    std::string bytes;
    for (const std::string& each : elements) bytes += std::string(4, '\0') + each;
    return bytes_for(elements.size()) + std::string(8, '\0') + (elements.empty() ? "" : packed(bytes));
  }

  // The owner is 0 for the file's own.
  tpieces level_table(const std::vector<tlevel>& levels, std::uint64_t owner = 0) const {
    tpieces table =
        on_level(1, framed(96, 0x2000, std::string(32, '\0') + bytes_for(levels.size()) + bytes_for(owner)));
    for (const auto& [number, name] : levels)
      table = table + framed(95, 0x4000, std::string(32, '\0') + bytes_for(number), name);
    return table;
  }

 private:
  static double radians(double degrees) { return degrees * std::numbers::pi / 180; }
  static std::string words(std::int64_t value) { return bytes_for(std::rotl(static_cast<std::uint32_t>(value), 16)); }

  std::string real(double value) const {
    if (version == 8 || value == 0) return bytes_for(value);
    const auto ieee = std::bit_cast<std::uint64_t>(value), sign = ieee & std::uint64_t{1} << 63;
    const std::uint64_t bits = sign | ((ieee ^ sign) - (std::uint64_t{1023 - 129} << 52)) << 3;
    return words(bits >> 32) + words(bits);
  }
  std::string angle(double degrees) const {
    return version == 7 ? words(std::llround(degrees * 360'000)) : real(radians(degrees));
  }
  std::string fractions(const std::vector<double>& values) const {
    std::string data;
    for (const double value : values) data += version == 7 ? words(std::llround(value * INT32_MAX)) : real(value);
    return data;
  }

  tvector stored(const tvector& p) const {
    return {p[0] * scale + global_origin[0], p[1] * scale + global_origin[1], p[2] * scale + global_origin[2]};
  }
  std::string point(const tvector& p, bool with_z = false) const {
    std::string data;
    for (int axis = 0; axis < (three_d || with_z ? 3 : 2); ++axis)
      data += version == 7 ? words(std::llround(stored(p)[axis])) : real(stored(p)[axis]);
    return data;
  }
  std::string axes_and_centre(const tvector& centre, double a, double b, const std::string& lie) const {
    const auto [x, y, z] = stored(centre);
    return real(a * scale) + real(b * scale) + lie + real(x) + real(y) + (three_d ? real(z) : "");
  }

  // A name is attached behind a block of another kind.
  static tpieces framed(int type, std::uint16_t kind, std::string bytes, const std::string& name = "") {
    const std::size_t own = bytes.size();
    if (!name.empty()) {
      const std::string text = "\xFF\xFD" + utf16(name);
      bytes += std::string(8, '\1') + bytes_for(0x56D21000 + static_cast<std::uint32_t>(text.size() + 10) / 2) +
               bytes_for(1) + bytes_for(static_cast<std::uint32_t>(text.size())) + text;
    }
    put(bytes, 0, bytes_for(type | kind << 16) + bytes_for(bytes.size() / 2 | own / 2 << 32));
    return {{bytes}};
  }

  // On level 1.
  tpieces element(int type, const std::string& data, const std::string& name = "") const {
    std::string bytes(version == 7 ? 36 : 104, '\0');
    bytes += data;
    if (version == 7) {
      put(bytes, 0, bytes_for(1 | type << 8 | static_cast<int>(bytes.size() - 4) / 2 << 16));
      return {{bytes}};
    }
    bytes[41] = three_d ? 0x08 : 0;
    return on_level(1, framed(type, 0x1000, bytes, name));
  }

  tpieces numbers(int type, const std::vector<double>& values) const {
    return version == 7 ? element(type, fractions(values)) : framed(type, 0, std::string(32, '\0') + fractions(values));
  }

  tpieces shared_cell(int type, const tshared_cell& cell) const {
    std::string data(version == 7 ? 40 : 56, '\0');
    for (const tvector& row : cell.matrix) data += real(row[0]) + real(row[1]) + real(row[2]);
    data += point(cell.origin, true);
    if (version == 7) data += std::string(4, '\0') + cell.name + std::string(16 - cell.name.size(), '\0');
    return element(type, data, cell.name);
  }

  tpieces with_components(tpieces header, tpieces components) const {
    std::size_t size = header[0].size();
    for (std::string& each : components) {
      each[version == 7 ? 0 : 3] |= version == 7 ? '\x80' : '\x40';
      size += each.size();
    }
    if (version == 8) {
      header[0][3] |= 0x20;
      put(header[0], 104, bytes_for(static_cast<std::uint32_t>(components.size())));
    } else {
      const std::string count = words((size - 38) / 2);
      put(header[0], 36, header[0][1] == spline ? count : count.substr(2));
    }
    return header + components;
  }
};

// Both versions in 2D and 3D, with a global origin.
inline std::vector<tdesign_writer> all_forms() {
  const tvector origin{-70'000, 123'000, 4000};
  return {{7, false, origin}, {7, true, origin}, {8, false, origin}, {8, true, origin}};
}

inline std::string name_of(const tdesign_writer& form) {
  return "V" + std::to_string(form.version) + (form.three_d ? " 3D" : " 2D");
}

}  // namespace kv::dgn
