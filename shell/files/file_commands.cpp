// The commands of the File menu that need no more than a few lines.
#include "common/dialogs/data_form.hpp"
#include "common/text/dates.hpp"
#include "common/text/format.hpp"
#include "platform/base/file_facts.hpp"
#include "shell/choosers/choosers.hpp"
#include "shell/files/document_files.hpp"
#include "shell/files/file_dialogs.hpp"
#include "shell/launching/launching.hpp"
#include "shell/settings/printing.hpp"
#include "shell/settings/recent_files.hpp"
#include "shell/window/bars.hpp"
#include "shell/window/commands.hpp"

namespace kv {

namespace {

constexpr int open_text = 708, insert_text = 710;

void open_drawing(tmain_window& main) {
  if (const auto file = choose_open_document(main, ui_text(main.ui().texts, open_text))) open_document(main, *file);
}

void insert_drawing(tmain_window& main) {
  if (const auto file = choose_open_document(main, ui_text(main.ui().texts, insert_text))) insert_document(main, *file);
}

void open_recent_file(tmain_window& main, const tcommand_call& call) {
  const tpath& file = main.state<trecent_files>().paths[call.id - first_recent_file];
  if (!file.empty()) open_document(main, file);
}

void edit_description(tmain_window& main) {
  std::string text = main.drawing().description();
  if (edit_comment(main.ui(), text, {.help_context = 206})) main.drawing().set_description(text);
}

void set_up_printer(tmain_window& main) {
  tprinting& printing = printing_of(main);
  choose_printer(main.ui(), system_printers(), printing);
  main.has_printer = !printing.printer.name.empty();
}

void print(tmain_window& main) {
  print_drawing(main.ui(), main.window(), system_printers(), printing_of(main),
                folder_to_save_in(main, main.drawing().name()), main.screen(), main.drawing());
}

struct tproperties {
  std::string created, written, read, size;
};

tfields property_fields(tproperties& v) {
  using namespace field;
  return {{101, text(v.created)}, {102, text(v.written)}, {103, text(v.read)}, {104, text(v.size)}};
}
const tdata_form<tproperties> properties_form("PROPRIEDADES", no_help, property_fields);

std::string format_file_time(const tui_texts& texts, const std::optional<tdate_time>& time) {
  if (!time) return {};
  return format_date(true, time, [&](int number) { return ui_text(texts, number); }) + "  " + format_time(time);
}

void show_properties(tmain_window& main) {
  if (!has_file(main)) return;
  const std::optional<tfile_facts> facts = read_file_facts(main.drawing().name());
  if (!facts) return;
  const tui_texts& texts = main.ui().texts;
  tproperties properties{format_file_time(texts, facts->created), format_file_time(texts, facts->written),
                         format_file_time(texts, facts->read), int_to_str(facts->size) + " Bytes"};
  properties_form.run(main.ui(), {}, properties);
}

const tcommands file_commands{
    {101, open_drawing},
    {104, insert_drawing},
    {106, edit_description},
    {110, set_up_printer},
    {111, print},
    {112, [](tmain_window& main) { main.window().close(); }},
    {114, show_properties},
    {115, [](tmain_window& main) { launch_program(main, "kelvo_vectorizer"); }},
    {first_recent_file, first_recent_file + most_recent_files - 1, open_recent_file},
};

}  // namespace

}  // namespace kv
