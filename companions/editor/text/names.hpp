#pragma once
// What the editor has open is known by a name, in native bytes: the path of a file, or a reference to the program or
// report of a sequence, such as "/parts/plate.kvr","Ordem 1",cnc
#include "platform/files/path.hpp"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

struct tdocument_reference {
  tpath document;
  std::string sequence;
  bool report = false;
  int number = 0;  // of the sequence, where it isn't the first of that name

  std::string name() const;
  // "plate.kvr [Ordem 1] [cnc]"
  std::string shown(bool with_folder) const;
};
// None for any other name.
std::optional<tdocument_reference> reference_in(std::string_view name);

// The number of the sequence among those of the document's index; 0 when it has none of that name.
int sequence_number_of(const tdocument_reference&);

// Whether the file is, by its name, the program or report of a sequence: "plate.002.cnc" beside "plate.ind".
bool is_output_of_drawing(const tpath& file);

// The names that were used before, the latest first.
struct trecent_names {
  static constexpr std::size_t most = 9;
  // The one before joins the list, and this one waits outside it; it may be empty.
  void push_recent(std::string name);

  std::vector<std::string> names;
  std::string held_entry;
};

}  // namespace kv
