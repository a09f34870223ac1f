#include "cam/tools/library_records.hpp"
#include "drawing/faults.hpp"
#include "platform/base/faults.hpp"
#include "platform/base/program.hpp"

#include <utility>

namespace kv {

using namespace library_records;

namespace {

using tmaterials = std::vector<tmaterial_record>;

tlibrary_place material_place(const tmaterials& materials, std::string_view name) {
  return place_of(materials, [&](const tmaterial_record& record) {
    return record.text(material_name_at, name_width) == name.substr(0, name_width);
  });
}

}  // namespace

tlibrary_files::tlibrary_files(tpath folder, std::string_view extension, ttorn torn)
    : folder_(std::move(folder)), extension_(extension), torn_(torn) {
  for (const std::string_view stem : {tools_file, cuttings_file, materials_file}) {
    if (status != 0 || file_exists(file_to_read(stem))) continue;
    const tpath file = file_to_write(stem);
    if (status != 0) continue;
    tfile_replacement empty(file, tlinks::followed);
    if (!empty.old_file().is_open()) status = empty.commit();
    if (status == fault::file_exists) status = 0;  // another program was faster
  }
}

tpath tlibrary_files::file_to_read(std::string_view stem) const {
  const std::string name = std::string(stem) + extension_;
  return folder_.empty() ? program_file(name) : find_path(folder_ / name);
}

// The three files refer to each other: a user who gets a copy of his own gets all of them.
tpath tlibrary_files::file_to_write(std::string_view stem) {
  tpath file = file_to_read(stem);
  if (!folder_.empty()) {
    status = make_folder(file.folder());
    return file;
  }
  for (const std::string_view each : {tools_file, cuttings_file, materials_file, stem})
    if (status == 0) status = writable_program_file(std::string(each) + extension_, file);
  return file;
}

int tlibrary_files::check_size(std::size_t file, std::size_t record) const {
  return torn_ == ttorn::refused && file % record != 0 ? fault::damaged_file : 0;
}

// --- materials

int tlibrary_files::material_count() {
  status = 0;
  return static_cast<int>(read<tmaterial_record>().size());
}

std::string tlibrary_files::material_name(int position) {
  status = 0;
  const tmaterials materials = read<tmaterial_record>();
  if (position < 1 || position > std::ssize(materials)) return {};
  return materials[position - 1].text(material_name_at, name_width);
}

tlibrary_place tlibrary_files::find_material(std::string_view name) {
  status = 0;
  return material_place(read<tmaterial_record>(), name);
}

void tlibrary_files::add_material(std::string_view name) {
  status = 0;
  change<tmaterial_record>([&](tmaterials& materials) {
    if (material_place(materials, name).position != 0) return fault::name_taken;
    tmaterial_record record;
    record.put_text(material_name_at, name_width, name);
    return append_with_free_key(materials, record);
  });
}

bool tlibrary_files::rename_material(std::string_view name, std::string_view new_name) {
  status = 0;
  bool found = false;
  change<tmaterial_record>([&](tmaterials& materials) {
    const int position = material_place(materials, name).position, other = material_place(materials, new_name).position;
    found = position != 0;
    if (found && other != 0 && other != position) return fault::name_taken;
    if (found) materials[position - 1].put_text(material_name_at, name_width, new_name);
    return 0;
  });
  return found && status == 0;
}

}  // namespace kv
