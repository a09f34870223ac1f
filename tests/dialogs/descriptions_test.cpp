#include "common/dialogs/description_reader.hpp"
#include "common/dialogs/dialog_names.hpp"
#include "common/dialogs/dialog_use.hpp"
#include "platform/base/files.hpp"
#include "platform/base/program.hpp"
#include "tests/support/folders.hpp"

#include <algorithm>
#include <gtest/gtest.h>
#include <optional>

namespace kv {
namespace {

constexpr tidioma languages[] = {portugues, ingles, espanhol, frances};

std::optional<tdialog_description> load(const std::string& name, tidioma language) {
  try {
    return load_dialog(name + std::string(dialog_suffix(language)));
  } catch (const tdescription_error& error) {
    ADD_FAILURE() << error.what();
    return std::nullopt;
  }
}

TEST(descriptions, can_be_read_in_every_language) {
  std::vector<std::string> names = list_program_files("dialogs", "*");
  EXPECT_FALSE(names.empty());
  for (const std::string& name : names)
    for (tidioma language : languages) load(name, language);
}

TEST(descriptions, hold_the_controls_that_the_code_uses) {
  EXPECT_FALSE(dialog_uses().empty());
  for (const tdialog_use* use : dialog_uses())
    for (tidioma language : languages)
      if (auto description = load(use->name, language))
        for (const std::string& fault : faults_of(*use, *description)) ADD_FAILURE() << use->name << ": " << fault;
}

TEST(descriptions, can_be_written_as_the_guide_shows) {
  std::string guide;
  ASSERT_EQ(read_whole_file(source_file("docs/dialogs.md"), guide), 0);
  std::size_t begin = guide.find("```\n") + 4;
  ttext_table terms;
  terms.load("terms.tsv", frances);
  tdialog_description dialog = read_description(
      "guide", std::string_view(guide).substr(begin, guide.find("```", begin) - begin), terms, frances);
  EXPECT_EQ(dialog.buttons.size(), 4u);
}

TEST(descriptions, are_found_by_the_name_with_its_language) {
  EXPECT_EQ(load_dialog("SAMPLE").caption.substr(0, 7), "Exemplo");
  EXPECT_EQ(load_dialog("sampleEN").caption.substr(0, 6), "Sample");
  EXPECT_EQ(load_dialog("Samplees").caption.substr(0, 7), "Ejemplo");
  EXPECT_THROW(load_dialog("EN"), tdescription_error);
  EXPECT_THROW(load_dialog("NONE"), tdescription_error);
}

}  // namespace
}  // namespace kv
