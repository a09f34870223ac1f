#include "common/sequences/sequence_list.hpp"
#include "drawing/document/copies.hpp"
#include "drawing/document/document.hpp"
#include "drawing/tests/elements.hpp"
#include "drawing/tests/scarce_memory.hpp"

#include <gtest/gtest.h>
#include <set>
#include <string>

namespace kv {
namespace {

telement stamped(const tdocument& document, telement element) {
  set_element_stamp(element, document.operation_number());
  return element;
}

tdrawing_object& create_path(tdocument& document, const std::string& name) {
  tdrawing_object& path = *document.create_object(name, tt_traj);
  path.operation_number = document.operation_number();
  return path;
}

// What the operator sees of a drawing.
std::multiset<std::string> contents(const tdocument& document) {
  std::multiset<std::string> contents;
  for (const tdrawing_object& object : document.objects()) {
    const std::string owner = object.name() + " " + std::to_string(object.id()) + ": ";
    contents.insert(owner + std::to_string(object.level) + " " + std::to_string(object.derived_link_id()));
    for (const telement& element : object.elements()) contents.insert(owner + std::to_string(element.point().x));
  }
  return contents;
}

TEST(Undo, TakesBackWhatWasCreated) {
  tdocument document;
  document.construction().append_element(point(1, 0));
  document.push_undo(ou_constr);
  document.construction().insert_element(1, stamped(document, point(2, 0)));
  document.construction().append_element(stamped(document, point(3, 0)));
  create_path(document, "A");
  document.push_undo(ou_constr);
  document.construction().append_element(stamped(document, point(4, 0)));
  create_path(document, "B");

  EXPECT_EQ(document.undo_last(), 0);
  EXPECT_EQ(document.construction().element_count(), 3);
  EXPECT_EQ(document.find_object_by_name("B"), nullptr);
  EXPECT_EQ(document.undo_last(), 0);
  ASSERT_EQ(document.construction().element_count(), 1);
  EXPECT_EQ(document.construction().get_element(1).point().x, 1);
  EXPECT_EQ(document.object_count(), 1);
  EXPECT_EQ(document.undo_last(), 0);
}

// Whatever a command deletes or changes is there again afterwards.
TEST(Undo, PutsBackWhatWasRemoved) {
  tdocument document;
  tdrawing_object& construction = document.construction();
  construction.set_elements({point(1, 0), point(2, 0)});
  tdrawing_object& path = *document.create_object("A", tt_traj);
  path.level = 7;
  path.append_element(point(3, 0));
  document.create_derived_object(path, "Imagem", tt_liga)->append_element(point(4, 0));
  tdrawing_object& tie = *document.create_object("Amarracao-1-2", tt_amar);
  tie.set_elements({point(5, 0), point(6, 0)});
  tdrawing_object& other_tie = *document.create_object("Amarracao-1-3", tt_amar);
  other_tie.append_element(point(7, 0));
  const auto before = contents(document);

  document.push_undo(ou_delete);
  document.keep_object(path);
  document.delete_object(path);
  document.keep_element(tie, tie.get_element(1));
  tie.delete_element(1);
  document.keep_element(construction, construction.get_element(2));
  construction.delete_element(2);
  document.keep_element(other_tie, other_tie.get_element(1));
  document.delete_object(other_tie);
  EXPECT_EQ(document.object_count(), 2);

  EXPECT_EQ(document.undo_last(), 0);
  EXPECT_EQ(contents(document), before);
  EXPECT_EQ(document.find_object_by_name("A")->derived_link(), document.find_object_by_name("Imagem"));
}

TEST(Undo, TakesBackAChange) {
  tdocument document;
  tdrawing_object& path = *document.create_object("A", tt_traj);
  path.set_elements({point(1, 0), point(2, 0)});
  document.create_derived_object(path, "Imagem", tt_liga);
  const auto before = contents(document);
  ASSERT_TRUE(document.push_change(path));
  path.set_elements({point(9, 0)});
  path.operation_number = document.operation_number();
  EXPECT_EQ(document.undo_last(), 0);
  EXPECT_EQ(contents(document), before);
}

TEST(Undo, TurnsOrderedObjectsIntoConstructionAgain) {
  tdocument document;
  document.push_undo(ou_ordena);
  create_path(document, "A").append_element(point(1, 0));
  create_path(document, "B").append_element(point(2, 0));
  EXPECT_EQ(document.undo_last(), 0);
  EXPECT_EQ(document.object_count(), 1);
  ASSERT_EQ(document.construction().element_count(), 2);
  EXPECT_EQ(document.construction().get_element(2).point().x, 2);
  EXPECT_EQ(document.construction().get_element(2).colour(), constr_c);
}

TEST(Undo, RemovesAChainWhoseLaterPartWasCreated) {
  tdocument document;
  tdrawing_object& first = *document.create_object("A", tt_traj);
  document.push_undo(ou_constr);
  document.create_derived_object(first, "A2", tt_traj)->operation_number = document.operation_number();
  create_path(document, "B");
  create_path(document, "C");
  document.undo_last();
  EXPECT_EQ(document.object_count(), 1);
}

TEST(Undo, TakesACreatedMachiningOutOfTheSequences) {
  tdocument document;
  tsequence& sequence = *add_sequence(document.sequences());
  document.push_undo(ou_constr);
  tdrawing_object& machining = create_path(document, "U");
  machining.type = tt_usin;
  append_object_item(sequence, machining.id());
  append_object_item(sequence, 99);
  document.undo_last();
  ASSERT_EQ(sequence.items.size(), 1u);
  EXPECT_EQ(sequence.items[0].object_id(), 99);
}

TEST(Undo, KeepsTheLastTwentyOperations) {
  tdocument document;
  EXPECT_EQ(document.newest_undo_entry().operation, ou_nulo);
  EXPECT_EQ(document.undo_copy_tail(), nullptr);
  for (int i = 1; i <= 21; ++i) {
    document.push_undo(ou_constr);
    document.construction().append_element(stamped(document, point(i, 0)));
  }
  int undone = 0;
  for (; document.undo_available(); ++undone) document.undo_last();
  EXPECT_EQ(undone, 20);
  EXPECT_EQ(document.construction().element_count(), 1);
}

TEST(Undo, GoesOnWhereOperationNumbersEnd) {
  for (std::int32_t last : {65533, 70000, -3}) {
    tdocument document;
    document.counters.operation = last;
    document.construction().append_element(stamped(document, point(0, 0)));
    tdrawing_object& data = *document.create_object("Dados", tt_data);
    data.append_element(stamped(document, point(0, 0)));
    const telement untouched = data.get_element(1);

    // Operation 1 is removed by operation 2, whose copies must keep up with the numbers too.
    document.push_undo(ou_constr);
    create_path(document, "A").append_element(point(1, 0));
    document.construction().append_element(stamped(document, point(1, 0)));
    document.push_undo(ou_delete);
    document.keep_object(*document.find_object_by_name("A"));
    document.keep_element(document.construction(), document.construction().get_element(2));
    document.delete_object(*document.find_object_by_name("A"));
    document.construction().delete_element(2);
    for (int i = 0; i < 6; ++i) {
      document.push_undo(ou_constr);
      document.construction().append_element(stamped(document, point(2 + i, 0)));
    }
    EXPECT_LE(document.counters.operation, 65535);
    EXPECT_EQ(data.get_element(1), untouched);

    for (int left = 6; left > 0; --left) {
      EXPECT_EQ(document.construction().element_count(), 1 + left);
      document.undo_last();
    }
    document.undo_last();
    EXPECT_NE(document.find_object_by_name("A"), nullptr);
    EXPECT_EQ(document.construction().element_count(), 2);
    document.undo_last();
    EXPECT_EQ(document.find_object_by_name("A"), nullptr);
    EXPECT_EQ(document.construction().element_count(), 1) << last;
  }
}

TEST(Copies, PutElementsOverOthersAndBehindThem) {
  tdrawing_object source, destination;
  source.set_elements({point(1, 0), point(2, 0), point(3, 0)});
  for (int i = 1; i <= 10; ++i) destination.append_element(point(10 * i, 0));
  EXPECT_TRUE(copy_elements(source, 1, 3, destination, 9));
  ASSERT_EQ(destination.element_count(), 11);
  EXPECT_EQ(destination.get_element(8).point().x, 80);
  EXPECT_EQ(destination.get_element(9).point().x, 1);
  EXPECT_EQ(destination.get_element(11).point().x, 3);
  source.put_element(1, telement{});
  EXPECT_TRUE(copy_elements(source, 1, 2, destination, 1));
  EXPECT_EQ(destination.get_element(1).point().x, 10);
  EXPECT_EQ(destination.get_element(2).point().x, 2);
}

TEST(Copies, ExplodeAnObjectWithUndo) {
  tdocument document;
  tdrawing_object& text = *document.create_object("texto", tt_text);
  telement marked = point(1, 0);
  select_element(marked);
  text.append_element(marked);
  document.create_derived_object(text, "Imagem", tt_liga);
  const auto before = contents(document);
  EXPECT_TRUE(explode_to_construction(document, text, true));
  EXPECT_EQ(document.object_count(), 1);
  EXPECT_FALSE(is_element_selected(document.construction().get_element(1)));
  document.undo_last();
  EXPECT_EQ(contents(document), before);
}

TEST(Undo, ChangesNothingWhenMemoryRunsOut) {
  tdocument document;
  tdrawing_object& path = *document.create_object("A", tt_traj);
  for (int i = 1; i <= 1000; ++i) path.append_element(point(i, 0));
  const auto before = contents(document);
  {
    tscarce_memory scarce(50'000);
    EXPECT_FALSE(document.push_change(path));
    EXPECT_FALSE(explode_to_construction(document, path, true));
    EXPECT_FALSE(explode_to_construction(document, path, false));
  }
  EXPECT_EQ(contents(document), before);
  EXPECT_FALSE(document.undo_available());

  document.push_undo(ou_delete);
  for (int i = 1; i <= 1000; ++i) document.keep_element(document.construction(), point(i, 0));
  tscarce_memory scarce(50'000);
  EXPECT_EQ(document.undo_last(), 8);
}

}  // namespace
}  // namespace kv
