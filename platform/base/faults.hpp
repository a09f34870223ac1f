#pragma once
// The message numbers by name, those of files and lines. Whatever can fail answers one of them, or 0; their texts stand
// in resources/texts/errors.tsv. An error has its name in the faults.hpp of the lowest layer that answers it, and those
// of constructions that have no solution are in common/geometry/foundations.hpp.

namespace kv::fault {

inline constexpr int file_missing = 2;
inline constexpr int bad_path = 3;
inline constexpr int too_many_open_files = 4;
inline constexpr int access_denied = 5;  // or held by another program
inline constexpr int no_memory = 8;      // or no room in a table
inline constexpr int drive_not_ready = 21;
inline constexpr int read_or_write_failed = 31;
inline constexpr int file_in_use = 32;
inline constexpr int file_exists = 80;
inline constexpr int both_versions_beside = 82;  // a server stopped while the new one took the old one's place
inline constexpr int damaged_file = 100;
inline constexpr int disk_full = 101;
inline constexpr int file_not_open = 103;
inline constexpr int text_for_number = 106;
inline constexpr int bad_file_name = 123;
inline constexpr int serial_line_failed = 154;
inline constexpr int settings_denied = 254;
inline constexpr int unknown_file = 260;
inline constexpr int program_not_started = 271;
inline constexpr int path_too_long = 394;
inline constexpr int wrong_line_in_file = 425;
inline constexpr int unreadable_version = 480;  // of a drawing of another program; or it has a password

}  // namespace kv::fault
