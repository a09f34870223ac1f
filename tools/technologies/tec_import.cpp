#include "tools/technologies/tec_import.hpp"

#include "common/dialogs/dialog_use.hpp"
#include "common/dialogs/message_box.hpp"
#include "common/faults.hpp"
#include "common/text/format.hpp"
#include "platform/base/codepage.hpp"
#include "platform/base/ini.hpp"
#include "platform/base/program.hpp"
#include "platform/files/files.hpp"

#include <map>
#include <optional>

namespace kv {
namespace {

constexpr int wire_field = 100, diameter_field = 101, material_field = 102, first_pass_field = 103, passes = 9;
constexpr int first_choice = 120, first_name_field = 130, names = 3;
constexpr std::string_view failure_caption = "Erro !";

std::vector<int> controls() {
  std::vector<int> all{wire_field, diameter_field, material_field};
  for (int pass = 0; pass < passes; ++pass) all.push_back(first_pass_field + pass);
  for (int name = 0; name < names; ++name) all.insert(all.end(), {first_choice + name, first_name_field + name});
  return all;
}
const tdialog_use data_use("TEC_DATA", no_help, controls());

struct ttec_file {
  std::string wire, material;
  int diameter = 0;          // thousandths of a millimetre
  std::vector<int> offsets;  // ten-thousandths; the first is that of the roughing pass
};

std::optional<ttec_file> read_tec_file(const tpath& file) {
  constexpr std::size_t record = 71, first_pass = 4, most_records = 12;
  std::string bytes;
  const std::size_t records = read_whole_file(file, bytes) == 0 ? bytes.size() / record : 0;
  if (records < first_pass || records > most_records) return std::nullopt;
  const auto byte = [&](std::size_t at) -> int { return static_cast<unsigned char>(bytes[at]); };
  const auto word = [&](std::size_t at) { return byte(at) + 256 * byte(at + 1); };
  std::map<int, std::string> wires{{0, "Hyper Brass"}, {10, "Cobra Cut D"}, {20, "Brass"}, {30, "Cobra Cut S"}};
  std::map<int, std::string> materials{{1, "Steel"}, {11, "Cu"}, {21, "Graphite"}, {31, "Carbide"}, {41, "Al"}};
  ttec_file tec{wires[byte(23)], materials[byte(65)], word(24)};
  for (std::size_t i = first_pass; i < records; ++i) tec.offsets.push_back(word(i * record + 21));
  return tec;
}

std::string without_zeros(std::string number) {
  number.erase(number.find_last_not_of('0') + 1);
  return number.ends_with('.') ? number.substr(0, number.size() - 1) : number;
}

std::string standard_name(const ttec_file& tec) {
  std::string diameter = real_to_str((tec.diameter + 5) / 10 / 100.0, 2);
  delete_char(diameter, '.');
  return "CA20/USR/" + tec.material + "/" + tec.wire + diameter;
}

std::vector<std::string> section_lines(const ttec_file& tec) {
  std::vector<std::string> lines{"diam=" + real_to_str(tec.diameter / 1000.0, 6),
                                 "afas=" + real_to_str((tec.diameter + 350) / 100 * 0.05, 6),
                                 "srap=0",
                                 "rsus=1",
                                 "pdes=1",
                                 "ntec="};
  for (int k = 0; k < passes; ++k) {
    const auto add = [&](const char* key, const std::string& value) {
      lines.push_back(key + int_to_str(k) + "=" + value);
    };
    const bool used = k < std::ssize(tec.offsets);
    if (k > 0 || !used) add("val", used ? "1" : "0");
    if (!used) continue;
    add("ava", "1");
    add("cmp", real_to_str(tec.offsets[k] / 10000.0, 6));
    add("num", "1");
    add("tec", "1");
  }
  return lines;
}

class ttec_dialog : public tdialog_program {
 public:
  ttec_dialog(tui& ui, ttec_file tec, std::string file) : ui_(ui), tec_(std::move(tec)), file_(std::move(file)) {}

  void setup(tdialog& dialog) override {
    dialog.set_text(wire_field, tec_.wire);
    dialog.set_text(diameter_field, without_zeros(real_to_str(tec_.diameter / 1000.0, 3)));
    dialog.set_text(material_field, tec_.material);
    for (int k = 0; k < std::ssize(tec_.offsets); ++k)
      dialog.set_text(first_pass_field + k, without_zeros(real_to_str(tec_.offsets[k] / 10000.0, 4)));
    dialog.set_text(first_name_field, standard_name(tec_));
    dialog.set_text(first_name_field + 1, file_.substr(0, file_.find('.')));
  }

  bool notice(tdialog& dialog, int, tnotice) override {
    for (int i = 0; i < names; ++i) dialog.enable(first_name_field + i, dialog.checked(first_choice + i));
    return false;
  }

  bool can_close(tdialog& dialog) override {
    std::string name;
    for (int i = 0; i < names; ++i)
      if (dialog.checked(first_choice + i)) name = dialog.text(first_name_field + i);
    if (remove_blanks(name).empty()) return refuse("Falta nome do arquivo");
    if (name.find(']') != name.npos) return refuse(error_text(ui_.errors.texts, fault::value_out_of_range));
    if (!read_ini(program_file(technology_table)).text(name, "diam").empty() &&
        message_box(ui_, "Tecnologia já cadastrada.\r\nSobrescrever ?"_t, "Alerta!", mb_yes_no | mb_exclamation) !=
            button_yes)
      return false;
    tpath table;
    int error = writable_program_file(technology_table, table);
    if (error == 0) error = change_ini(table, [&](tini& ini) { ini.set_lines(name, section_lines(tec_)); });
    if (error != 0) return refuse(error_text(ui_.errors.texts, error));
    message_box(ui_, "Dados gravados com sucesso !", "Aviso!");
    return true;
  }

 private:
  bool refuse(std::string_view text) {
    message_box(ui_, text, failure_caption, mb_stop);
    return false;
  }

  tui& ui_;
  const ttec_file tec_;
  const std::string file_;
};

}  // namespace

void import_technology(tui& ui, const tpath& file) {
  if (const std::optional<ttec_file> tec = read_tec_file(file)) {
    ttec_dialog dialog(ui, *tec, tpath(file.name()).text());
    ui.run_dialog(data_use.name, dialog);
  } else {
    message_box(ui, "Tecnologia não suportada"_t, failure_caption, mb_stop);
  }
}

}  // namespace kv
