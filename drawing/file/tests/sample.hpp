#pragma once
// Drawing files of every version, put together byte by byte.
#include "common/records/telement.hpp"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <gtest/gtest.h>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace kv {

struct tsample_object {
  int type = 0, id = 0, source = 0, derived = 0;
  double height = 0;
  std::string name;
  std::string parameters;  // from byte 0; the rest is 0
  int level = 0;
  std::vector<telement> elements;
};

struct tsample_sequence {
  int number = 0, machine = 0;
  std::string name, comment;
  std::vector<std::string> items;  // 25 bytes each
};

struct tsample {
  int version = 45, sub_version = 9;
  bool second_form = false;  // of version 4.5
  int last_id = 0, operation = 7;
  int shown_classes = 0x7FF;
  std::vector<tsample_object> objects;
  std::vector<tsample_sequence> sequences;

  std::string bytes() const {
    std::string out;
    auto put = [&]<class T>(T value) { out.append(reinterpret_cast<const char*>(&value), sizeof value); };
    auto integer = [&](int value) {
      if (version == 45) put(std::int32_t{value});
      else put(static_cast<std::uint16_t>(value));
    };
    auto small_integer = [&](std::size_t value) {
      if (version == 45) put(static_cast<std::int32_t>(value));
      else put(static_cast<std::uint8_t>(value));
    };
    auto text = [&](std::string_view value, std::size_t width) {
      put(static_cast<std::uint8_t>(value.size()));
      out.append(value).append(width - value.size(), '\0');
    };

    out = "Sistema Kelvorane V";
    out += version == 30 ? "3.0" : version == 40 ? "4.0" : "4.5";
    out +=
        second_form ? " - Zemtrova Sistemas Integrados              " : " - Zemtrova Oficina de Projeto e Usinagem CNC";
    out += "\r\n\x1A";
    EXPECT_EQ(out.size(), 70U);
    text("Flange", 255);
    out += view_settings();
    EXPECT_EQ(out.size(), 495U);
    for (int counter : {last_id, 12, 3, operation}) integer(counter);
    put(std::uint8_t{0x1E});
    put(static_cast<std::uint16_t>(shown_classes));
    std::string levels(32, '\0');
    levels[0] = 2, levels[31] = '\x80';  // 1 and 255
    out += levels;
    EXPECT_EQ(out.size(), version == 45 ? 546U : 538U);
    put(static_cast<std::uint8_t>(sub_version));
    const std::size_t preview = out.size();
    put(std::uint32_t{0});
    integer(5);
    for (int kind = 1; kind <= 12; ++kind) integer(100 + kind);
    out.append(33, '\0');
    integer(static_cast<int>(objects.size()));

    for (const tsample_object& object : objects) {
      put(static_cast<std::uint8_t>(object.type));
      for (int id : {object.id, object.source, object.derived}) integer(id);
      put(object.height);
      if (object.source == 0) {
        text(object.name, 59);
        std::string parameters = object.parameters;
        parameters.resize(version == 30 ? 154 : version == 40 && sub_version <= 2 ? 219 : 400);
        out += parameters;
        put(static_cast<std::uint8_t>(object.level));
        out.append(99, '\0');
      }
      integer(static_cast<int>(object.elements.size()));
      for (const telement& element : object.elements) put(element);
    }

    small_integer(sequences.size());
    for (const tsample_sequence& sequence : sequences) {
      if (version == 45) integer(sequence.number), integer(sequence.machine);
      else put(static_cast<std::uint8_t>(sequence.machine * (sub_version == 0 ? 16 : 64) + sequence.number));
      text(sequence.name, 59);
      if (sub_version >= 6) {
        put(static_cast<std::uint16_t>(sequence.comment.size() + 1));
        out.append(sequence.comment).append(1, '\0');
      }
      small_integer(sequence.items.size());
      for (const std::string& item : sequence.items) out += item;
    }
    if (sub_version == 9) {
      const auto size = static_cast<std::uint32_t>(out.size());
      std::memcpy(out.data() + preview, &size, sizeof size);
    }
    return out;
  }

  // Every byte differs from those beside it.
  static std::string view_settings() {
    std::string bytes(169, '\0');
    for (std::size_t i = 0; i < bytes.size(); ++i) bytes[i] = static_cast<char>(i < 4 ? i % 2 : i % 60 + 1);
    return bytes;
  }
};

// Bytes with some values at their places.
class tbytes_at {
 public:
  template <class T>
  tbytes_at& put(std::size_t at, std::type_identity_t<T> value) {
    bytes_.resize(std::max(bytes_.size(), at + sizeof value));
    std::memcpy(bytes_.data() + at, &value, sizeof value);
    return *this;
  }
  std::string sized(std::size_t size) const {
    std::string bytes = bytes_;
    bytes.resize(size);
    return bytes;
  }
  operator std::string() const { return bytes_; }

 private:
  std::string bytes_;
};

}  // namespace kv
