// A post's dialog starts the editor after a run; here it would outlive the tests.
#include "platform/base/stand_ins.hpp"

#include <gtest/gtest.h>

namespace kv {
namespace {

struct tno_editor : testing::Environment {
  void SetUp() override {
    stand_ins().start_program = [](const tpath&, const std::vector<std::string>&) {};
  }
};
const testing::Environment* const no_editor = testing::AddGlobalTestEnvironment(new tno_editor);

}  // namespace
}  // namespace kv
