#include "companions/editor/text/names.hpp"

#include "common/sequences/sequence_files.hpp"
#include "common/text/format.hpp"
#include "common/text/numbers.hpp"
#include "platform/base/codepage.hpp"
#include "platform/base/letters.hpp"

#include <utility>

namespace kv {

std::string tdocument_reference::name() const {
  const std::string fields = '"' + document.native() + "\",\"" + to_utf8(sequence) + (report ? "\",rel" : "\",cnc");
  return number == 0 ? fields : fields + ',' + int_to_str(number);
}

std::string tdocument_reference::shown(bool with_folder) const {
  return (with_folder ? document : tpath(document.name())).text() + " [" + sequence + (report ? "] [rel]" : "] [cnc]");
}

std::optional<tdocument_reference> reference_in(std::string_view name) {
  const std::size_t last_quote = name.rfind("\",");
  if (!name.starts_with('"') || last_quote == std::string_view::npos || last_quote == 0) return std::nullopt;
  const std::string_view quoted = name.substr(1, last_quote - 1), rest = name.substr(last_quote + 2);
  const std::string kind = lower_str(rest.substr(0, rest.find(',')));
  const std::optional<int> number = kind.size() == rest.size() ? 0 : text_to_int(rest.substr(kind.size() + 1));
  constexpr std::string_view between = ".kvr\",\"";
  const std::size_t extension = lower_str(quoted).find(between);
  if ((kind != "cnc" && kind != "rel") || !number || extension == std::string::npos) return std::nullopt;
  return tdocument_reference{tpath(std::string(quoted.substr(0, extension + 4))),
                             from_utf8(quoted.substr(extension + between.size())), kind == "rel", *number};
}

int sequence_number_of(const tdocument_reference& reference) {
  if (reference.sequence.empty()) return 0;
  if (reference.number > 0 && read_sequence_name(reference.document, reference.number) == reference.sequence)
    return reference.number;
  return find_sequence_name(reference.document, reference.sequence);
}

bool is_output_of_drawing(const tpath& file) {
  const tpath numbered = file.with_extension("");  // "plate.002"
  const std::string kind = lower_str(file.extension()), number = numbered.extension();
  return (kind == ".cnc" || kind == ".rel") && number.size() == 4 &&
         number.find_first_not_of("0123456789", 1) == number.npos &&
         file_exists(find_path(numbered.with_extension(".ind")));
}

void trecent_names::push_recent(std::string name) {
  if (!held_entry.empty()) names.insert(names.begin(), held_entry);
  if (!name.empty())
    std::erase_if(names, [&](const std::string& other) { return common_form(other) == common_form(name); });
  held_entry = std::move(name);
  names.resize(std::min(names.size(), most));
}

}  // namespace kv
