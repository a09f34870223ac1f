#pragma once
#include "platform/gui/application.hpp"

#include <gtest/gtest.h>
#include <memory>

namespace kv {

inline std::unique_ptr<tapplication> the_test_application;

struct tends_application : testing::Environment {
  void TearDown() override { the_test_application.reset(); }
};
inline testing::Environment* const ends_application = testing::AddGlobalTestEnvironment(new tends_application);

// The application of a test program, made by the first test that needs windows.
inline tapplication& test_application() {
  static int count = 1;
  static char name[] = "test";
  static char* arguments[] = {name, nullptr};
  if (!the_test_application) the_test_application = std::make_unique<tapplication>(count, arguments);
  return *the_test_application;
}

}  // namespace kv
