#pragma once
#include "drawing/document/object.hpp"

namespace kv {

// Around changes of an object that are only there to be seen.
class tunmodified {
 public:
  explicit tunmodified(tdrawing_object& object) : object_(object), modified_(object.modified) {}
  ~tunmodified() { object_.modified = modified_; }
  tunmodified(const tunmodified&) = delete;
  tunmodified& operator=(const tunmodified&) = delete;

 private:
  tdrawing_object& object_;
  bool modified_;
};

}  // namespace kv
