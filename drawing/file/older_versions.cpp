#include "drawing/file/older_versions.hpp"

#include "common/records/milling_parameters.hpp"
#include "common/records/wire_edm.hpp"

#include <algorithm>
#include <cmath>

namespace kv {

namespace {
tmaq machine_of(const tparameters& parameters) { return parameters.get<tmaq>(0); }

template <std::size_t size>
void clear_bytes(tbyte_record<size>& record, std::size_t first, std::size_t last) {
  std::fill(record.bytes.begin() + first, record.bytes.begin() + last + 1, std::uint8_t{0});
}

// --- wire EDM: what an operation had before there was a choice

void set_edited(tparameters& parameters) {
  parameters.put<std::uint8_t>(41, parameters.get<tusin_ero>(1) == ue_inclin);
}
void set_own_height(tparameters& parameters) { parameters.put<double>(219, no_value); }
void clear_technology_file(tparameters& parameters) { parameters.put<std::uint8_t>(235, 0); }

// Version 3.0 had six passes, and ended in the middle of their table.
void add_later_passes(tparameters& parameters) {
  for (std::uint8_t pass = 7; pass <= 9; ++pass) {
    const std::size_t at = 77 + std::size_t{11} * pass;
    parameters.put<float>(at, 1);      // feed
    parameters.put<float>(at + 4, 0);  // compensation value
    parameters.put<std::uint8_t>(at + 8, pass);
    parameters.put<std::uint16_t>(at + 9, pass);
  }
}

void update_wire_edm(const tdrawing_version& version, tparameters& parameters) {
  if (version.number == 30) {
    parameters.put<double>(28, 0);
    parameters.put<std::uint8_t>(36, 0);
    for (std::size_t at = 37; at <= 40; ++at) parameters.put<std::uint8_t>(at, 1);
    clear_bytes(parameters, 187, 218);
    add_later_passes(parameters);
  }
  const bool short_parameters = parameters_size(version) < tparameters::size;
  if (short_parameters) set_edited(parameters);
  if (short_parameters || version.sub_version <= 3) set_own_height(parameters);
  if (short_parameters || version.sub_version <= 8) clear_technology_file(parameters);

  constexpr std::size_t wire_diameter = 227;
  if (parameters.get<double>(wire_diameter) == 0) parameters.put<double>(wire_diameter, 0.25);
}

void add_exit_feed(tparameters& parameters) {
  auto milling = tmilling_parameters::from(parameters);
  if (milling.avansa != 0) return;
  milling.avansa = milling.avan1;
  parameters = milling.block();
}

// --- the ids that the parameters of a path hold: 90 of the objects that it was made from, or a single one

constexpr std::size_t ids = 90, first_id = 4, single_id = 1;

bool has_ids(tipo_trajet type, const tparameters& parameters) {
  return type == tt_traj && machine_of(parameters) == maq_nula;
}

void widen_ids(tparameters& parameters) {
  for (std::size_t i = ids; i-- > 0;)
    parameters.put<std::int32_t>(first_id + 4 * i, parameters.get<std::uint16_t>(first_id + 2 * i));
}

void narrow_ids(tparameters& parameters) {
  for (std::size_t i = 0; i < ids; ++i)
    parameters.put<std::uint16_t>(first_id + 2 * i,
                                  static_cast<std::uint16_t>(parameters.get<std::int32_t>(first_id + 4 * i)));
  clear_bytes(parameters, first_id + 2 * ids, first_id + 4 * ids - 1);
}
}  // namespace

std::size_t parameters_size(const tdrawing_version& version) {
  if (version.number == 30) return 154;
  return version.number == 40 && version.sub_version <= 2 ? 219 : tparameters::size;
}

void update_parameters(const tdrawing_version& version, tipo_trajet type, tparameters& parameters) {
  if (type == tt_traj && (version.number == 30 || version.sub_version <= 4)) parameters = {};
  if (machine_of(parameters) == maq_erosao) update_wire_edm(version, parameters);
  // The block of a gear, which is a path, begins with the same byte as that of a milling.
  if (machine_of(parameters) == maq_fresa && type != tt_traj) add_exit_feed(parameters);
  if (version.is_wide()) return;
  if (has_ids(type, parameters)) widen_ids(parameters);
  if (type == tt_traj && machine_of(parameters) == maq_aux)
    parameters.put<std::int32_t>(single_id, parameters.get<std::uint16_t>(single_id));
}

void update_element(const tdrawing_version& version, tipo_trajet type, telement& element) {
  const tipo_elem_traj kind = element.kind();
  const bool plane = kind == sgret || kind == accir;
  if (version.sub_version < 2 && type == tt_cons && (plane || kind == trcir)) {
    set_element_comp_register(element, 0);
    set_element_compensation(element, cp_sem);
    set_element_comp_value(element, 0);
    set_element_feed(element, 0);
    element.put<std::uint8_t>(59, 0);
  }
  // What later became the data of holes.
  if (kind == trcir && (element.get<std::uint8_t>(39) == 0 || (version.number != 30 && version.sub_version < 8)))
    clear_bytes(element, 76, 91);

  if (kind == tralt && (version.number == 30 || version.sub_version <= 2)) {
    auto heights = twire_heights::from(element);
    element.put<double>(76, std::abs(heights.height - heights.second_height));
    if (version.number == 30) element.put<double>(84, 0);
  }
  if (version.number != 30) return;
  if (kind == trfio) element.put<std::uint8_t>(65, 0);
  if (!plane) return;
  set_element_word49(element, 0);
  set_element_word51(element, 0);
  element.put<float>(53, 0);
}

void update_item(const tdrawing_version& version, tseq_item& item) {
  if (item.kind() == sq_pla && version.sub_version <= 8) item.set_value(2, item.value(1));
}

bool fits_narrow_parameters(const tdrawing_object& object) {
  const tparameters& parameters = object.parameters;
  auto fits = [&](std::size_t at) { return parameters.get<std::uint32_t>(at) <= 0xFFFF; };
  if (object.type == tt_traj && machine_of(parameters) == maq_aux) return fits(single_id);
  if (!has_ids(object.type, parameters)) return true;
  for (std::size_t i = 0; i < ids; ++i)
    if (!fits(first_id + 4 * i)) return false;
  return true;
}

void narrow_parameters(tipo_trajet type, tparameters& parameters) {
  if (has_ids(type, parameters)) narrow_ids(parameters);
}

tseq_item narrow_item(const tseq_item& item) {
  if (item.kind() != sq_sblc) return item;
  tseq_item older(sq_blc);
  older.set_value(3, item.value(2));
  older.set_value(6, item.value(3));
  return older;
}

}  // namespace kv
