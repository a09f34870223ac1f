#include "tools/serial_line/parameter.hpp"

#include "common/text/numbers.hpp"

#include <iostream>
#include <span>
#include <string>

namespace kv {
namespace {

constexpr int two_stop_bits = 1, odd_parity = 2, eight_bits = 4, speed_step = 8, no_parity = 64;
constexpr const char* speeds[] = {"110", "150", "300", "600", "1200", "2400", "4800", "9600"};

struct tend_of_input {};

class tconsole {
 public:
  tconsole(std::istream& in, std::ostream& to) : out(to), in_(in) {}

  int number(const char* prompt, int least, int most) {
    for (std::string line; out << prompt << std::flush, std::getline(in_, line);) {
      const auto typed = text_to_int(line.substr(0, line.find_last_not_of(" \r") + 1));
      if (typed && *typed >= least && *typed <= most) return *typed;
    }
    throw tend_of_input{};
  }

  // From 0.
  int choice(const char* question, std::span<const char* const> choices) {
    out << '\n' << question << '\n';
    for (std::size_t i = 0; i < choices.size(); ++i) out << "  " << i + 1 << ") " << choices[i] << '\n';
    return number("Opcao : ", 1, static_cast<int>(choices.size())) - 1;
  }

  std::ostream& out;

 private:
  std::istream& in_;
};

void param_encode(tconsole& console) {
  constexpr const char *words[] = {"7", "8"}, *stops[] = {"1", "2"}, *parities[] = {"Sem", "Par", "Impar"};
  constexpr int parity_bits[] = {no_parity, 0, odd_parity};
  int parameter = speed_step * console.choice("Velocidade (Baud Rate):", speeds);
  parameter += eight_bits * console.choice("Palavra (Bits):", words);
  parameter += two_stop_bits * console.choice("Parada (Stop Bits):", stops);
  parameter += parity_bits[console.choice("Paridade:", parities)];
  console.out << "\nParametro (P10) = " << parameter << '\n';
}

void param_decode(tconsole& console) {
  console.out << '\n';
  const int parameter = console.number("Parametro : ", 0, 127);
  console.out << "Velocidade (Baud Rate): " << speeds[parameter / speed_step % 8] << '\n'
              << "Palavra (Bits)        : " << (parameter & eight_bits ? 8 : 7) << '\n'
              << "Parada (Stop Bits)    : " << (parameter & two_stop_bits ? 2 : 1) << '\n'
              << "Paridade              : "
              << (parameter & no_parity    ? 'S'
                  : parameter & odd_parity ? 'I'
                                           : 'P')
              << '\n';
}

}  // namespace

void run_parameter_menu(std::istream& in, std::ostream& out) {
  constexpr const char* operations[] = {"Obter Parametro", "Analisar Parametro", "Sair"};
  tconsole console(in, out);
  try {
    for (int chosen; (chosen = console.choice("Operacao:", operations)) != 2;)
      chosen == 0 ? param_encode(console) : param_decode(console);
  } catch (const tend_of_input&) {
    out << '\n';
  }
}

}  // namespace kv
