#include "common/settings/chosen_machines.hpp"

#include "platform/base/program.hpp"
#include "platform/files/user_folders.hpp"

#include <filesystem>

namespace kv {

std::string chosen_program(std::string_view entry) {
  std::error_code no_link;
  const tpath program(std::filesystem::read_symlink((user_data_folder() / entry).native(), no_link).native());
  const std::string here = "pos/outros/" + program.name();
  return program.native().ends_with("/" + here) && file_exists(program_folder() / here) ? here : std::string(entry);
}

}  // namespace kv
