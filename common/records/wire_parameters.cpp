#include "common/records/wire_parameters.hpp"

#include "common/records/field_lists.hpp"

namespace kv {

namespace {

constexpr std::size_t first_pass_at = 88, pass_size = 11, file_name_at = 235, entry_technology_at = 250;

void fields(auto& p, auto field) {
  field(0, p.machine);
  field(1, p.kind);
  field(2, p.optimize_entry);
  field(3, p.closure);
  field(4, p.lead_radius);
  field(12, p.taper_angle);
  field(20, p.max_deviation);
  field(28, p.finishing_over_material);
  field(36, p.technology.fast_exit);
  field(37, p.technology.support_finish);
  field(38, p.technology.stop_after_main_cut);
  field(39, p.top_is_nominal);
  field(40, p.entry_style);
  field(41, p.taper_edited);
  field(44, p.threading_point);
  field(60, p.cut_point);
  field(76, p.technology.table.side);
  field(77, p.technology.table.die);
  field(78, p.technology.table.pending);
  field(79, p.technology.table.count);
  field(80, p.technology.table.withdrawal);
  field(187, p.threading_offset);
  field(203, p.cut_offset);
  field(219, p.effective_height);
  field(227, p.technology.wire_diameter);
  field(248, p.accept_arcs);
  field(249, p.vertical_reverse);
  field(252, p.technology.no_core);
}

}  // namespace

tedm_pass_table::tentries tedm_pass_table::standard_passes() {
  tentries entries;
  int number = 0;
  for (tedm_pass_entry& entry : entries) entry.comp_register = entry.technology = ++number;
  return entries;
}

tedm_op_params tedm_op_params::from(const tbyte_record<400>& block) {
  tedm_op_params p;
  fields(p, field_reader(block));
  std::size_t at = first_pass_at;
  for (tedm_pass_entry& pass : p.technology.table.passes) {
    pass = {block.get<float>(at), block.get<float>(at + 4), block.get<std::uint8_t>(at + 8),
            block.get<std::uint16_t>(at + 9)};
    at += pass_size;
  }
  p.technology.file_name = block.text(file_name_at, tedm_technology::longest_file_name);
  p.technology.entry_technology = block.get<std::uint16_t>(entry_technology_at);
  return p;
}

void tedm_op_params::put(tbyte_record<400>& block) const {
  fields(*this, field_writer(block));
  std::size_t at = first_pass_at;
  for (const tedm_pass_entry& pass : technology.table.passes) {
    block.put<float>(at, static_cast<float>(pass.feed));
    block.put<float>(at + 4, static_cast<float>(pass.comp_value));
    block.put<std::uint8_t>(at + 8, static_cast<std::uint8_t>(pass.comp_register));
    block.put<std::uint16_t>(at + 9, static_cast<std::uint16_t>(pass.technology));
    at += pass_size;
  }
  const std::string_view file_name =
      std::string_view(technology.file_name).substr(0, tedm_technology::longest_file_name);
  block.put_text(file_name_at, file_name.size(), file_name);
  block.put<std::uint16_t>(entry_technology_at, static_cast<std::uint16_t>(technology.entry_technology));
}

tbyte_record<400> tedm_op_params::block() const {
  tbyte_record<400> block;
  put(block);
  return block;
}

}  // namespace kv
