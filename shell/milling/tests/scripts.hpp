#pragma once
// Scripts for the tests of the milling commands, with ";" between their steps.
#include "tests/support/drive.hpp"

#include <gmock/gmock.h>

namespace kv::milling_scripts {

using testing::AllOf;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;

inline std::string rectangle(const std::string& corner, const std::string& opposite) {
  return "command 2009;command 2025;answer TRETANG 100=" + corner + " 102=" + opposite + ";";
}
inline std::string circle(const std::string& centre, const std::string& radius) {
  return "command 2004;command 2025;answer TCIRC 100=" + centre + " 102=" + radius + ";";
}
// All lines become paths that run counter-clockwise, and these are selected.
inline const std::string as_paths = "command 159;command 2069;answer ORDENA_AUTO 116=1 101=1;command 162;";
inline const std::string square = rectangle("0,0", "60,60") + as_paths;
inline const std::string line = "command 2002;command 2025;answer TRETA 100=0,-20 104=1 102=60,-20;";

// What the second script prints; the first prepares it.
inline std::string after(tdrive& program, const std::string& preparation, const std::string& script,
                         const std::vector<std::string>& settings = {}) {
  const std::string all = program.run(steps(preparation + "echo ready;" + script), settings);
  const std::size_t ready = all.find("ready\n");
  EXPECT_THAT(all.substr(0, ready), Not(HasSubstr("error")));
  return ready == std::string::npos ? all : all.substr(ready + 6);
}
inline std::string after(const std::string& preparation, const std::string& script) {
  tdrive program;
  return after(program, preparation, script);
}

// The drawing's only machining becomes a sequence of part.kvr.
inline const std::string into_a_sequence =
    "command 151;save part.kvr;command 301;set 100=Part;press 110;press 121;set 102=1;press 112;press 1;command 102;";

// The program of the drawing's first sequence; empty when the post fails. Options are those of post_run.
inline std::string program_of(const tdrive& program, const std::string& drawing,
                              const std::string& post = "post_mill_24", const std::string& options = "") {
  const std::string command =
      "post_run " + post + " " + (program.folder() / (drawing + ".kvr")).native() + " 1 " + options;
  return std::system(command.c_str()) == 0 ? bytes_of(program.folder() / (drawing + ".000.cnc")) : "";
}

inline void expect_in_order(const std::string& written, std::initializer_list<const char*> words) {
  std::size_t at = 0;
  for (const char* next : words) {
    at = written.find(next, at);
    ASSERT_NE(at, std::string::npos) << next << " is missing in\n" << written;
  }
}

}  // namespace kv::milling_scripts
