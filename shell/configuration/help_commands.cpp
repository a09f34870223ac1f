#include "shell/configuration/help_commands.hpp"

#include "common/dialogs/data_form.hpp"
#include "common/dialogs/help.hpp"
#include "shell/window/commands.hpp"
#include "shell/window/modes.hpp"

namespace kv {

namespace {

constexpr int contents = 0;

std::vector<std::optional<int> (*)(tmain_window&)>& rules() {
  static std::vector<std::optional<int> (*)(tmain_window&)> all;
  return all;
}

struct tmode_help {
  ttipo_operacao first, last;
  int context;
};
constexpr tmode_help mode_helps[] = {
    {to_ordem, to_ordem, 129}, {to_racf, to_racf, 120},    {to_para, to_para, 2005},   {to_edit, to_edit, 2006},
    {to_ativ1, to_ativ2, 450}, {to_amar1, to_amar2, 2001}, {to_incsr, to_raioi, 2004}, {to_cent, to_cent, 402},
    {to_deta1, to_deta2, 404}, {to_move1, to_move2, 403},  {to_ponto, to_ponto, 101},  {to_reta1, to_reta2, 102},
    {to_quad1, to_quad2, 109}, {to_circ1, to_circ2, 103},  {to_tria1, to_tria2, 110},  {to_arco1, to_arco3, 103},
    {to_cota, to_cota, 134},   {to_texto, to_texto, 133},
};

int current_context(tmain_window& main) {
  for (const auto rule : rules())
    if (const std::optional<int> context = rule(main)) return *context;
  const ttipo_operacao mode = command_mode(main);
  for (const tmode_help& help : mode_helps)
    if (mode >= help.first && mode <= help.last) return help.context;
  return contents;
}

tfields about_fields(std::string& revision) { return {{100, field::text(revision)}}; }
const tdata_form<std::string> about_form("SOBRE_KVR", no_help, about_fields);

void show_about(tmain_window& main) {
  constexpr int revision_text = 152;
  std::string revision = ui_text(main.ui().texts, revision_text) + " " + std::string(program_revision);
  about_form.run(main.ui(), {}, revision);
}

void show_contents(tmain_window&) { show_help(contents); }

const tcommands help_commands{
    {900, show_contents},
    {901, [](tmain_window& main) { show_help(current_context(main)); }},
    {902, show_contents},
    {910, show_about},
};

}  // namespace

thelp_rule::thelp_rule(std::optional<int> (*context)(tmain_window&)) { rules().push_back(context); }

}  // namespace kv
