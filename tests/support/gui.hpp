#pragma once
#include "platform/gui/application.hpp"

namespace kv {

// The application of a test program, made by the first test that needs windows.
inline tapplication& test_application() {
  static int count = 1;
  static char name[] = "test";
  static char* arguments[] = {name, nullptr};
  static tapplication application(count, arguments);
  return application;
}

}  // namespace kv
