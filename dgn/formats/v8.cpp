// V8: packed streams of elements in a compound file; those of the whole file, and those of each model.
#include "dgn/formats/compound_file.hpp"
#include "dgn/formats/packing.hpp"
#include "dgn/formats/splines.hpp"
#include "dgn/formats/v8_elements.hpp"
#include "dgn/formats/versions.hpp"
#include "platform/base/byte_reader.hpp"
#include "platform/base/faults.hpp"
#include "platform/base/words.hpp"

#include <algorithm>
#include <cmath>
#include <functional>
#include <utility>

namespace kv::dgn {

namespace {

using tfolder = tcompound_file::tfolder;

constexpr std::size_t most_unpacked_bytes = std::size_t{1} << 30;  // of one file; more is error 8
constexpr std::string_view default_model = "#000000";

struct tmodel {
  tfolder folder;
  double scale = 0;
  tvector global_origin{};
  int error = 0;  // of its head
};

// The streams "$1", "$2" and so on, in the order of their numbers.
std::map<std::uint32_t, std::string> numbered_streams(const tfolder& folder) {
  std::map<std::uint32_t, std::string> names;
  for (const auto& [name, entry] : folder)
    if (name.starts_with('$'))
      if (const auto number = number_of<std::uint32_t>(std::string_view(name).substr(1))) names[*number] = name;
  return names;
}

bool shows_something(trow& row) {
  for (std::size_t place = 0; place < row.elements.size(); place += 1 + row.components_of(place).size()) {
    const tstored_element& element = row.elements[place];
    if (element.graphic && !element.left_out && element.type != cell_definition) return true;
  }
  return false;
}

class tv8_reader {
 public:
  explicit tv8_reader(std::string_view bytes) : file_(bytes), root_(file_.root()) {}

  tdesign read() {
    if (const int error = check_version(); error != 0) return {.error = error};
    std::vector<tmodel> models = read_models();
    if (models.empty()) return {.error = fault::damaged_file};
    trow shown = read_first_that_shows(models);
    if (models[0].error != 0) return {.error = models[0].error};
    for (const tmodel& model : models) design_.scales.push_back(model.scale);
    hand_over(read_levels_and_definitions(), {}, design_);  // these belong to no model, and have their own origins
    if (file_.damaged()) shown.fail(fault::damaged_file);
    hand_over(std::move(shown), models[0].global_origin, design_);
    return std::move(design_);
  }

 private:
  using tvisit = std::function<void(std::string_view element, std::size_t place)>;

  int unpack_within_limit(std::string_view packed, std::string& result) {
    const int error = unpack(packed, unpacked_left_, result);
    unpacked_left_ -= result.size();
    return error;
  }

  // A head that is not even packed data has been encrypted.
  int read_head(const tfolder& folder, std::string_view name, std::size_t packed_from, std::string& head) {
    const auto stream = file_.stream(folder, name);
    if (!stream || stream->size() <= packed_from) return fault::damaged_file;
    const std::string_view packed = std::string_view(*stream).substr(packed_from);
    return begins_as_packed(packed) ? unpack_within_limit(packed, head) : fault::unreadable_version;
  }

  int check_version() {
    constexpr int packed_from = 20, version_at = 0x114;
    std::string head;
    if (const int error = read_head(root_, "Dgn~H", packed_from, head); error != 0) return error;
    tbyte_reader in(head, version_at);
    const auto version = in.read<std::uint32_t>();
    return in.failed() ? fault::damaged_file : version == 8 ? 0 : fault::unreadable_version;
  }

  tmodel read_model(tfolder folder) {
    constexpr int element_at = 4100, master_at = 0x50, origin_at = 0x70, storage_at = 0xE0;
    tmodel model{std::move(folder)};
    std::string head;
    model.error = read_head(model.folder, "Dgn~Mh", 0, head);
    tbyte_reader in(head);
    auto three_reals = [&](int at) {
      return tvector{in.read_at<double>(element_at + at), in.read<double>(), in.read<double>()};
    };
    // Each unit as the fraction that tells how many of it make a metre.
    const tvector master = three_reals(master_at);
    const auto [steps, numerator, denominator] = three_reals(storage_at);
    const double scale = steps * (numerator / denominator) / (master[0] / master[1]);
    model.global_origin = three_reals(origin_at);
    if (!in.failed() && std::isfinite(scale) && scale > 0) model.scale = scale;
    else if (model.error == 0) model.error = fault::damaged_file;
    return model;
  }

  // The names sort as their numbers do, so the default model is the first.
  std::vector<tmodel> read_models() {
    const tfolder folders = file_.folder(root_, "Dgn-Md");
    std::vector<tmodel> models;
    for (auto folder = folders.lower_bound(default_model); folder != folders.end(); ++folder)
      if (folder->first.starts_with('#')) models.push_back(read_model(file_.folder(folders, folder->first)));
    return models;
  }

  // That model comes to the front. No other takes the place of one that can't be read.
  trow read_first_that_shows(std::vector<tmodel>& models) {
    for (auto model = models.begin(); model != models.end(); ++model) {
      trow row = read_row(file_.folder(model->folder, "Dgn^G"));
      if (!shows_something(row) && row.error == 0 && model->error == 0) continue;
      std::rotate(models.begin(), model, model + 1);
      return row;
    }
    return {};
  }

  // Nothing else of what belongs to the whole file is handed over.
  trow read_levels_and_definitions() {
    std::vector<std::size_t> tables;
    std::map<std::size_t, tlevel> levels;
    trow row = read_row(file_.folder(root_, "Dgn^Nm"), [&](std::string_view element, std::size_t place) {
      if (is_own_level_table(element)) tables.push_back(place);
      if (auto level = level_of(element)) levels[place] = std::move(*level);
    });
    for (std::size_t place = 0; place < row.elements.size(); place += 1 + row.components_of(place).size()) {
      tstored_element& header = row.elements[place];
      if (!header.left_out && std::ranges::binary_search(tables, place))
        for (auto level = levels.upper_bound(place); level != levels.upper_bound(place + header.components); ++level)
          if (!row.elements[level->first].left_out) design_.levels.push_back(level->second);
      if (header.type != cell_definition) header.left_out = true;
    }
    return row;
  }

  // Components may go on in the next stream, so none is read behind one that is damaged.
  trow read_row(const tfolder& folder, const tvisit& visit = {}) {
    trow row;
    for (const auto& [number, name] : numbered_streams(folder)) {
      const auto stream = file_.stream(folder, name);
      const int error = stream ? read_stream(*stream, row, visit) : fault::damaged_file;
      row.fail(error);
      if (error != 0) break;
    }
    for (std::size_t place = 0; place < row.elements.size(); ++place)
      if (row.components_of(place).size() < row.elements[place].components) row.fail(fault::damaged_file);
    assemble_splines(row);
    return row;
  }

  int read_stream(std::string_view stream, trow& row, const tvisit& visit) {
    constexpr std::size_t packed_from = 16, gap = 4, size_at = 4, smallest_element = 16;
    if (stream.size() < packed_from) return fault::damaged_file;
    const auto count = tbyte_reader(stream).read<std::uint32_t>();
    if (count == 0) return 0;
    std::string bytes;
    if (const int error = unpack_within_limit(stream.substr(packed_from), bytes); error != 0) return error;
    row.expect(std::min<std::size_t>(count, bytes.size() / (gap + smallest_element)));
    tbyte_reader in(bytes);
    for (std::uint32_t i = 0; i < count; ++i) {
      const std::size_t start = in.position() + gap;
      const std::uint64_t size = std::uint64_t{2} * in.read_at<std::uint32_t>(start + size_at);
      const std::string_view element = in.seek(start).take(size);
      if (element.size() < smallest_element) return fault::damaged_file;
      if (row.elements.size() == most_elements) return fault::no_memory;
      if (visit) visit(element, row.elements.size());
      add_v8_element(element, row);
    }
    return in.left() < gap + smallest_element ? 0 : fault::damaged_file;
  }

  tcompound_file file_;
  tfolder root_;
  std::size_t unpacked_left_ = most_unpacked_bytes;
  tdesign design_{.version = 8};
};

}  // namespace

tdesign read_v8(std::string_view compound_file) { return tv8_reader(compound_file).read(); }

}  // namespace kv::dgn
