#include "common/settings/registry.hpp"

#include "platform/base/codepage.hpp"
#include "platform/base/program.hpp"

namespace kv {
namespace {

constexpr std::size_t longest_text = 255;

std::string joined(std::string_view base, std::string_view sub_key) {
  std::string path(base);
  if (!sub_key.empty() && !path.ends_with('\\')) path += '\\';
  return path.append(sub_key);
}

std::string installation_text(std::string_view name) {
  return open_registry_key(tsettings_root::machine, settings_base, "", false).read_string(name);
}

}  // namespace

tregistry_key open_registry_key(tsettings_root root, std::string_view base, std::string_view sub_key, bool writable) {
  tregistry_key key;
  key.root_ = root;
  key.path_ = joined(base, sub_key);
  key.writable_ = writable;
  make_settings_key(root, key.path_);
  return key;
}

int tregistry_key::read_int(std::string_view name, int otherwise) const {
  return read_setting(root_, path_, name).number().value_or(otherwise);
}

bool tregistry_key::read_bool(std::string_view name, bool otherwise) const { return read_int(name, otherwise) != 0; }

double tregistry_key::read_real(std::string_view name, double otherwise) const {
  return read_setting(root_, path_, name).real().value_or(otherwise);
}

std::string tregistry_key::read_string(std::string_view name, std::string_view otherwise) const {
  auto text = read_setting(root_, path_, name).text();
  return text && text->size() <= longest_text ? *text : std::string(otherwise);
}

tpath tregistry_key::read_path(std::string_view name, const tpath& otherwise) const {
  return read_setting(root_, path_, name).path().value_or(otherwise);
}

void tregistry_key::write(std::string_view name, const tsetting& value) {
  if (writable_) write_setting(root_, path_, name, value);
}

void tregistry_key::write_int(std::string_view name, int value) { write(name, tsetting(value)); }
void tregistry_key::write_bool(std::string_view name, bool value) { write(name, tsetting(value ? 1 : 0)); }
void tregistry_key::write_real(std::string_view name, double value) { write(name, tsetting(value)); }
void tregistry_key::write_string(std::string_view name, std::string_view text) { write(name, tsetting(text)); }
void tregistry_key::write_path(std::string_view name, const tpath& path) { write(name, tsetting(path)); }

std::string tregistry_key::first_subkey() {
  next_ = 0;
  return next_subkey();
}

std::string tregistry_key::next_subkey() {
  std::vector<std::string> names = settings_subkeys(root_, path_);
  if (next_ < names.size()) return names[next_++];
  next_ = 0;
  return {};
}

bool tregistry_key::delete_value(std::string_view name) {
  return writable_ && !read_setting(root_, path_, name).empty() && erase_setting(root_, path_, name) == 0;
}

bool tregistry_key::delete_key_tree(std::string_view name) {
  return writable_ && !name.empty() && erase_settings_key(root_, joined(path_, name)) == 0;
}

tpath read_program_folder() { return program_folder(); }
std::string read_company_name() { return installation_text("Empresa"); }
std::string read_user_name() { return installation_text("Usuário"_t); }

}  // namespace kv
