#pragma once
// What the operator entered last for a text: main.state<ttext_config>(). The names are those of the settings, under
// "Texto". Millimetres and radians.
#include <cstdint>
#include <string>

namespace kv {

struct ttext_config {
  std::string frase = "Frase";  // at most 59 characters
  double ptrefx = 0, ptrefy = 0;
  bool constr = false;                 // an engraving is only drawn
  bool linear = true;                  // else along an arc
  bool revers = false;                 // mirrored
  std::int8_t posih = -1, posiv = -1;  // -1 left or bottom, 0 centred, 1 right or top
  double posis = 0, posii = -1;        // top and bottom of an engraving
  double altura = 10, angulo = 0, raio = 100;
};

}  // namespace kv
