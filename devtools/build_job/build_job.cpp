// Writes a sequence file from a text, see job_text.hpp:
//   build_job TEXT DOCUMENT.kvr [NUMBER]
#include "devtools/jobs/job_text.hpp"
#include "platform/files/files.hpp"

#include <cstdlib>
#include <iostream>
#include <string>

int main(int argc, char** argv) {
  using namespace kv;
  if (argc < 3) {
    std::cerr << "build_job TEXT DOCUMENT.kvr [NUMBER]\n";
    return 2;
  }
  std::string text;
  int failed = read_whole_file(tpath(argv[1]), text);
  try {
    if (failed == 0) failed = write_job(read_job(text), tpath(argv[2]), argc > 3 ? std::atoi(argv[3]) : 1);
  } catch (const tjob_error& error) {
    std::cerr << argv[1] << ": " << error.what() << "\n";
    return 1;
  }
  if (failed != 0) std::cerr << failed << "\n";
  return failed != 0;
}
