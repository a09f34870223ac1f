#include "tools/serial_line/parameter.hpp"

#include <gtest/gtest.h>
#include <sstream>

namespace kv {
namespace {

std::string answers_to(const std::string& typed) {
  std::istringstream in(typed);
  std::ostringstream out;
  run_parameter_menu(in, out);
  return out.str();
}

std::string behind(const std::string& text, const std::string& label) {
  const std::size_t at = text.find(label) + label.size();
  return text.substr(at, text.find('\n', at) - at);
}

TEST(serial_parameter, asks_again_for_what_is_no_choice_and_ends_with_its_input) {
  const std::string menu = "\nOperacao:\n  1) Obter Parametro\n  2) Analisar Parametro\n  3) Sair\nOpcao : ";
  EXPECT_EQ(answers_to("4\n2\n128\nword\n124\n"),
            menu + "Opcao : \nParametro : Parametro : Parametro : Velocidade (Baud Rate): 9600\n" +
                "Palavra (Bits)        : 8\nParada (Stop Bits)    : 1\nParidade              : S\n" + menu + "\n");
  EXPECT_EQ(behind(answers_to("1\n7\n1\n2\n2\n3\n"), "(P10) = "), "49");
}

TEST(serial_parameter, decoded_and_encoded_again_means_the_same) {
  const std::vector<std::string> speeds{"110", "150", "300", "600", "1200", "2400", "4800", "9600"};
  for (int parameter = 0; parameter < 128; ++parameter) {
    const std::string told = answers_to("2\n" + std::to_string(parameter) + "\n3\n");
    std::ostringstream typed;
    typed << "1\n"
          << std::ranges::find(speeds, behind(told, "Rate): ")) - speeds.begin() + 1 << '\n'
          << std::stoi(behind(told, "(Bits)        : ")) - 6 << '\n'
          << behind(told, "Bits)    : ") << '\n'
          << std::string(" SPI").find(behind(told, "Paridade              : ")) << "\n3\n";
    EXPECT_EQ(std::stoi(behind(answers_to(typed.str()), "(P10) = ")), parameter >= 64 ? parameter & ~2 : parameter);
  }
}

}  // namespace
}  // namespace kv
