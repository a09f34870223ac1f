#pragma once
// The operator's named technologies: a section each of an INI file. Its lengths stand in whatever unit he was working
// in; `unit` is that of today, in millimetres.
#include "common/records/wire_parameters.hpp"
#include "platform/base/ini.hpp"

namespace kv {

inline constexpr std::string_view technology_table_file = "bib/tecno.ero";

// The passes have a switch each in place of their count.
struct ttechnology_sheet {
  tedm_technology technology;
  std::array<bool, twire_pass::most_passes> used{true};
};
ttechnology_sheet sheet_of(const tedm_technology& technology);
// With all passes up to the last one that is used.
tedm_technology technology_of(const ttechnology_sheet& sheet);

// The table knows nothing of profile type and side: the sheet keeps its own.
void read_edm_technology(const tini& table, std::string_view name, double unit, ttechnology_sheet& sheet);
void write_edm_technology(tini& table, std::string_view name, double unit, const ttechnology_sheet& sheet);

}  // namespace kv
