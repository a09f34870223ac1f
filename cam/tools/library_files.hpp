#pragma once
// What the tool libraries of mills and lathes share: three files in bib/, of tools, of materials, and of cutting data
// for each pair. Every call reads them anew, and every change replaces a file whole. Positions count from 1; letter
// case counts in names.
#include "platform/files/path.hpp"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// 0 and 0 when there is none.
struct tlibrary_place {
  int position = 0;
  std::uint8_t key = 0;
};

class tlibrary_files {
 public:
  // Of the last call: 0, the result of a file, 355 for a name that is taken, 8 when a file holds 255 already. Nothing
  // is written then.
  int status = 0;

  int material_count();
  std::string material_name(int position);
  std::uint8_t material_number(std::string_view name) { return find_material(name).key; }
  tlibrary_place find_material(std::string_view name);
  void add_material(std::string_view name);
  bool rename_material(std::string_view name, std::string_view new_name);

 protected:
  // What a part of a record at the end of a file is: nothing, or error 100.
  enum class ttorn { ignored, refused };
  // Makes the files that are missing. Without a folder they are those of the program folder, or the user's own.
  tlibrary_files(tpath folder, std::string_view extension, ttorn torn);

  // See library_records.hpp. These do nothing after an earlier step of the call has failed.
  template <class Record>
  std::vector<Record> read();
  template <class Record, class Change>
  void change(Change change_records);
  template <class Record, class Cutting>
  void remove(const tlibrary_place& place, std::size_t key_in_cutting_data);
  template <class Cutting>
  void store_cutting_record(const Cutting& record);

 private:
  tpath file_to_read(std::string_view stem) const;
  tpath file_to_write(std::string_view stem);
  int check_size(std::size_t file, std::size_t record) const;

  tpath folder_;
  std::string extension_;
  ttorn torn_;
};

}  // namespace kv
