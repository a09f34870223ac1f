#include "common/dialogs/sequence_lists.hpp"

#include "platform/dialogs/plain_dialog.hpp"
#include "tests/support/scratch.hpp"

namespace kv {
namespace {

// Letters that Windows-1252 lacks are shown as "?", so these pairs look alike.
TEST(sequence_lists, tell_drawings_apart_that_look_alike) {
  tscratch folder;
  for (const char* name : {"Plug ⅜", "Plug ⅝", "Корпус", "Крышка"})
    folder.file(std::string(name) + ".ind", "\5Slots" + std::string(54, '\0'));
  tdialog_description description;
  for (const int list : {tsequence_lists::document_list, tsequence_lists::sequence_list})
    description.content.items.push_back(
        {.kind = tdialog_item::tkind::control, .control = {.kind = tcontrol::list, .id = list}});
  tdialog_program nothing;
  const auto dialog = make_plain_dialog(description, nothing);

  struct tcase {
    const char *asked, *selected;
  };
  for (const auto& [asked, selected] : {tcase{"Plug ⅜", "Plug ⅜"}, tcase{"Plug ⅝", "Plug ⅝"}, tcase{"PLUG ⅝", "Plug ⅝"},
                                        tcase{"Крышка", "Крышка"}, tcase{"Фланец", "Plug ⅜"}}) {
    const tpath drawing = folder / (std::string(asked) + ".kvr");
    tsequence_lists lists(drawing, maq_nula);
    lists.fill(*dialog);
    EXPECT_EQ(lists.chosen(*dialog)->document.stem(), selected);

    tsequence_lists others(folder / "Корпус.kvr", maq_nula);
    others.fill(*dialog);
    EXPECT_FALSE(others.turn_to(*dialog, drawing)) << asked;
    EXPECT_EQ(others.chosen(*dialog)->document.stem(), selected);
  }
}

}  // namespace
}  // namespace kv
