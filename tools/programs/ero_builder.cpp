// Builds "tecno.ero" from the programs "*.nc" that lie beside this one, or beside the link by which it is started.
#include "platform/base/program.hpp"
#include "tools/technologies/table_builder.hpp"

#include <iostream>

int main() { return kv::build_technology_table(kv::started_program().folder(), std::cout) ? 0 : 1; }
