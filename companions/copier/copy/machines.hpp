#pragma once
// The machines of kelvo_copier.ini, and how each wants its files named. Names of files are native bytes.
#include "platform/base/ini.hpp"

#include <string>
#include <vector>

namespace kv {

struct tcopier_machine {
  std::string name;
  std::string code;  // the extension of its files; none keeps that of the name

  bool takes_scripts() const;      // "sbl"
  bool takes_bare_names() const;   // "#0": in small letters, without extension
  bool takes_end_of_text() const;  // "GEO": Ctrl-Z behind the last line
  std::string ending() const;      // ".nc"; of a bare name "."

  // As the operator sees it: with the machine's ending in place of the file's own.
  std::string output_name(const std::string& file_name) const;
};

std::vector<tcopier_machine> read_copier_machines(const tini& ini);

// With "_" for every character that a machine's file system may refuse.
std::string file_name_of_title(std::string title);

}  // namespace kv
