#pragma once
// The operator's milling tools, his materials, and cutting data for each pair: three files in bib/. Every call reads
// them anew, and every change replaces a file whole. Positions count from 1; letter case counts in names.
#include "cam/tools/mill_tool.hpp"
#include "platform/base/path.hpp"

#include <string>
#include <string_view>
#include <vector>

namespace kv {

// Both bounds within 0.01; 0 is no upper one.
struct ttool_filter {
  tferfre kind = tff_nula;
  float least_diameter = 0, most_diameter = 0;
};

// 0 and 0 when there is none.
struct tlibrary_place {
  int position = 0;
  std::uint8_t key = 0;
};

class tmill_tool_library {
 public:
  // Makes the files that are missing. Without a folder they are those of the program folder, or the user's own.
  explicit tmill_tool_library(tpath folder = {});

  // Of the last call: 0, the result of a file, 355 for a name that is taken, 8 when a file holds 255 already. Nothing
  // is written then.
  int status = 0;

  std::vector<std::string> tool_names(const ttool_filter& filter);
  int count_tools(const ttool_filter& filter);
  std::string nth_tool_name(const ttool_filter& filter, int n);  // empty when there are fewer
  tlibrary_place find_tool(std::string_view name, tferfre kind);
  // Zeros where nothing is found.
  tmill_tool get_tool(std::string_view name, tferfre kind, std::string_view material);
  void add_tool(const tmill_tool_data& data);     // under the lowest free key
  void update_tool(const tmill_tool_data& data);  // the one of that name and kind
  bool rename_tool(tferfre kind, std::string_view name, std::string_view new_name);
  void delete_tool(tferfre kind, std::string_view name);  // with its cutting data

  int material_count();
  std::string material_name(int position);
  std::uint8_t material_number(std::string_view name) { return find_material(name).key; }
  tlibrary_place find_material(std::string_view name);
  void add_material(std::string_view name);
  bool rename_material(std::string_view name, std::string_view new_name);
  void delete_material(std::string_view name);

  // Nothing happens unless both are there.
  void store_cutting_data(const tcutting_data& data, std::string_view material, std::string_view tool, tferfre kind);
  tcutting_data read_cutting_data(std::uint8_t tool_key, std::uint8_t material);

 private:
  template <class Record>
  std::vector<Record> read();
  template <class Record, class Change>
  void change(Change change_records);
  template <class Record>
  void remove(const tlibrary_place& place, std::size_t key_in_cutting_data);
  tpath file_to_read(std::string_view name) const;
  tpath file_to_write(std::string_view name);

  tpath folder_;
};

}  // namespace kv
