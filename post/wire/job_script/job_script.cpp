#include "post/wire/job_script/job_script.hpp"

#include "common/text/format.hpp"
#include "post/engine/number_text.hpp"
#include "post/engine/program_name.hpp"

#include <cstddef>
#include <utility>

namespace kv {
namespace {

constexpr std::size_t longest_name = 19;

std::string quoted(std::string_view text) {
  std::string inner = line_safe(text);
  replace_char(inner, '"', '\'');
  return std::string("\"").append(inner).append("\"");
}

std::string name_or(std::string_view name, std::string_view without) {
  return name.empty() ? std::string(without) : quoted(name.substr(0, longest_name));
}

std::string group_part(const tscript_object& object) { return name_or(object.group, "je_grp"); }
std::string work_part(const tscript_object& object) { return name_or(object.work, "NULL"); }

}  // namespace

std::string script_number(double value, int decimals) {
  whole_steps(value, 0);
  std::string text = real_to_str(value, decimals);
  while (text.back() == '0') text.pop_back();
  if (text.back() == '.') text += '0';
  return text;
}

void tjob_script::line(std::string& stream, std::string_view text) {
  stream.append(text).append("\r\n");
  char_count_ += std::ssize(text);
}

void tjob_script::call(std::string_view function, std::initializer_list<std::string_view> arguments) {
  std::string text = std::string("  ok=").append(function).append("(");
  for (std::string_view argument : arguments) text.append(argument).append(",");
  text.back() = ')';
  line(text);
}

void tjob_script::script_main_open() {
  line(subroutines_, "@SCRIPT");
  line(subroutines_, "'$include \"jescript.sbh\"");
  for (const char* text : {"sub main", "ok=JE_Initiate", "if (ok=0) then"}) line(text);
}

void tjob_script::script_main_close() {
  call("JE_ClosePiece", {"je_piece"});
  for (const char* text : {"else", "  stop", "  end if", "end sub", ""}) line(text);
}

void tjob_script::script_begin_sub() {
  in_sub_ = true;
  line(std::string("sub Sub_").append(int_to_str(++sub_count_)));
}

void tjob_script::script_end_sub() {
  line("end sub");
  in_sub_ = false;
  line(std::string("  Sub_").append(int_to_str(sub_count_)));
}

void tjob_script::script_title(std::string_view text) {
  const std::string rule = repeat_char(20, '-');
  for (const std::string& comment : {rule, comment_safe(text), rule}) line(std::string("  '").append(comment));
}

void tjob_script::je_create(const tscript_object& object) {
  call("JE_Create", {object.kind, "je_piece", group_part(object), work_part(object)});
}

tscript_object tjob_script::je_create_start_point(const tscript_object& work, std::string_view name) {
  call("JE_CreateStartPoint", {work.kind, quoted(name), "je_piece", group_part(work), work_part(work)});
  return {"STARTPOINT", work.group, work.work, std::string(name)};
}

tscript_object tjob_script::create_in(const tscript_object& work, std::string_view function, std::string_view kind,
                                      std::string name) {
  call(function, {quoted(name), "je_piece", "je_grp", work_part(work)});
  return {kind, work.group, work.work, std::move(name)};
}

tscript_object tjob_script::je_create_point(const tscript_object& work, int number) {
  return create_in(work, "JE_CreatePoint", "POINT", std::string("pt").append(int_to_str(number)));
}

tscript_object tjob_script::je_create_sector(const tscript_object& work, int number) {
  return create_in(work, "JE_CreateSector", "SECTOR", std::string("sec").append(int_to_str(number)));
}

void tjob_script::je_create_quality(const tsurface_quality& quality, const ttechnology_wishes& wishes) {
  std::string ra = real_to_str(quality.ra, 2);
  if (ra.back() == '0') ra.pop_back();
  const std::string te = real_to_str(quality.te, 1);
  std::string values = ra + "," + te + "," + real_to_str(quality.tkm, 1);
  if (!wishes.speed || wishes.quality)
    values.append(wishes.speed ? ",T" : ",F").append(wishes.quality ? ",T,F" : ",F,F");
  const std::string name = "Ra" + ra + "_Te" + te + "_Tkm" + real_to_str(quality.tkm, 0);
  call("JE_CreateQuality", {"je_piece", quoted(name), quoted(values), "je_q1"});
}

void tjob_script::je_generate_cuts(std::string_view database) {
  call("JE_GenerateCuts", {"PIECE", "je_piece", "je_grp", "NULL", database, "NULL"});
}

void tjob_script::set(const tscript_object& object, std::string_view id, std::string_view text) {
  set_constant(object, id, quoted(text));
}

void tjob_script::set(const tscript_object& object, std::string_view id, int value) {
  set(object, id, int_to_str(value));
}

void tjob_script::set_constant(const tscript_object& object, std::string_view id, std::string_view constant) {
  call("JE_AttribObject", {object.kind, "SETATTR", "je_piece", group_part(object), work_part(object),
                           name_or(object.name, "NULL"), id, constant, "je_dim"});
}

}  // namespace kv
