#pragma once
// The lines of a job script: a main routine that calls one subroutine for each work. They create objects in the
// control's job editor and set their attributes; at the end the control generates the cuts by itself.
#include "post/wire/job_script/machine_data.hpp"

#include <cstdint>
#include <string>
#include <string_view>

namespace kv {

// An object by its kind, such as "WORK", and the names that lead to it; those that don't are empty.
struct tscript_object {
  std::string_view kind;
  std::string group, work, name;
};

// With so many decimals, less the zeros at the end: 12.5 and 3.0. Refuses what no machine can reach.
std::string script_number(double value, int decimals = 4);

class tjob_script {
 public:
  // Lines go to the main routine, unless a subroutine is open.
  void script_main_open();
  void script_main_close();
  void script_begin_sub();
  void script_end_sub();  // and calls it
  bool in_sub() const { return in_sub_; }
  void script_title(std::string_view text);  // a comment between two rules

  void je_create(const tscript_object& group_or_work);
  // These give the new object.
  tscript_object je_create_start_point(const tscript_object& work, std::string_view name);
  tscript_object je_create_point(const tscript_object& work, int number);
  tscript_object je_create_sector(const tscript_object& work, int number);
  void je_create_quality(const tsurface_quality& quality, const ttechnology_wishes& wishes);  // as je_q1
  void je_generate_cuts(std::string_view database);

  // An attribute: a text or a number, which both stand in quotes, or a constant of the script's language.
  void set(const tscript_object& object, std::string_view id, std::string_view text);
  void set(const tscript_object& object, std::string_view id, double value) { set(object, id, script_number(value)); }
  void set(const tscript_object& object, std::string_view id, int value);
  void set_constant(const tscript_object& object, std::string_view id, std::string_view constant);

  const std::string& subroutines() const { return subroutines_; }  // behind the header
  const std::string& main_routine() const { return main_; }
  std::int64_t char_count() const { return char_count_; }  // without line ends

 private:
  void line(std::string_view text) { line(in_sub_ ? subroutines_ : main_, text); }
  void line(std::string& stream, std::string_view text);
  void call(std::string_view function, std::initializer_list<std::string_view> arguments);
  tscript_object create_in(const tscript_object& work, std::string_view function, std::string_view kind,
                           std::string name);

  std::string subroutines_, main_;
  bool in_sub_ = false;
  int sub_count_ = 0;
  std::int64_t char_count_ = 0;
};

}  // namespace kv
