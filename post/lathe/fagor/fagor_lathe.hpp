#pragma once
// Fagor-type lathes in two languages: cycles with parameters P0, P1 ..., or for the models 8035 and 8055 with letters.
#include "platform/base/program.hpp"
#include "post/lathe/lathe_controls.hpp"
#include "post/lathe/lathe_run.hpp"

namespace kv {

// The group of their options, with the line of the one that is the machine's own.
tpost_controls fagor_controls(std::string_view own_option);

class tfagor_lathe : public tlathe_run {
 public:
  // The text ends the first line of a program with letters.
  tfagor_lathe(tpost_job& job, std::string_view attributes);

 protected:
  virtual int feed_code() const { return 95; }
  virtual void post_fixed_speed_code() { post_write_g(97); }  // begins the block of S

  const bool letters;

 private:
  void post_program_start() override;
  void post_load_tool(tblock_use use) override;
  void post_write_tool(int tool, int offset) override;
  void post_spindle_start(int speed) override;

  bool has_cycle() const override;
  void post_thread() override;
  void post_tap() override;
  void post_drill() override;
  void post_parameters(int code, std::initializer_list<std::pair<int, double>> parameters);
  void post_letters(int code, std::initializer_list<tword> values);

  const std::string_view attributes_;
};

}  // namespace kv
