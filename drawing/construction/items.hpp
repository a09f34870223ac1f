#pragma once
// What goes into the construction engine, and what it tells in return.
#include "common/records/telement.hpp"
#include "drawing/document/sets.hpp"

#include <cstdint>

namespace kv {

// A menu command is 2000 + its value. The first eleven make the element kind of the same number.
enum tcomando : std::uint8_t {
  com_nulo,
  com_ponto,
  com_sgret,
  com_accir,
  com_circ,
  com_angulo,
  com_dist,
  com_vetor,
  com_multip,
  com_retang,
  com_triret,
  com_polig,
  com_spline,
  com_trans,    // move or copy along a vector
  com_rota,     // the same about a point
  com_espe,     // mirror
  com_expa,     // scale
  com_p_inic,   // start point of a contour
  com_comp,     // parallel path
  com_inver,    // reverse
  com_raiochf,  // fillet or chamfer
  com_corte,    // trim
  com_dpcor,    // trim both
  com_cortre,   // cut between
  com_quebra,   // break
  com_teclado,  // keyboard input
  com_mouse,
  com_back,
  com_backall,  // cancel the construction
  com_ordenar,  // order contours or points
  com_explod,   // explode into construction
  com_apaga,    // delete
  com_fimcom    // ends the innermost command
};
using tcommand_set = tset<tcomando, std::uint64_t>;

constexpr bool is_cut(tcomando command) { return command >= com_corte && command <= com_quebra; }

// The snap mode: which point of a picked element is meant, if any: centre, end, middle, intersection.
enum tmodificador : std::uint8_t { mod_nulo, mod_pcentro, mod_pfinal, mod_medio, mod_inters };

enum tindice_inter : std::uint8_t {
  ind_comando,
  ind_direto,    // announces an operand that will be typed or clicked; on the stack also one that wasn't picked
  ind_relativo,  // an element picked in the drawing
  ind_resposta,  // the operand that was announced
  ind_back,
  ind_backall,
  ind_escolha,  // one of several solutions
  ind_erro
};

enum tvia_direta : std::uint8_t { via_teclado, via_mouse };

struct tinter_item {
  tindice_inter kind = ind_comando;
  tcomando command = com_nulo;    // of ind_comando
  tvia_direta via = via_teclado;  // of ind_direto
  telement element;
  // Of a pick.
  telement second;  // the next nearest element, for mod_inters
  std::int32_t object_id = 0;
  int element_index = 0;
  tpoint pick_point;  // the click, in the plane of its element

  int solution = 0;  // of ind_escolha, from 0
  int error = 0;     // of ind_erro
};

inline tinter_item command_item(tcomando command) { return {.kind = ind_comando, .command = command}; }
inline tinter_item direct_item(tvia_direta via) { return {.kind = ind_direto, .via = via}; }
inline tinter_item answer_item(const telement& element) { return {.kind = ind_resposta, .element = element}; }

// What is to be done with the item that comes with it.
enum tstatus_inter : std::uint8_t {
  sti_nulo,
  sti_deselem,   // draw the element; highlight a picked one
  sti_teclado,   // ask for an element of this kind in a dialog
  sti_mouse,     // the same by clicks
  sti_adiciona,  // add the element to the construction, or show the value
  sti_comando,   // the open commands or their operands have changed
  sti_apaga,     // take the highlight off the picked element
  sti_apatemp,   // remove all transient elements
  sti_apaltemp,  // remove the last one
  sti_escolha,   // let the operator choose among the solutions
  sti_erro,
  sti_exec,     // run the edit command with the element as its parameters
  sti_redocom,  // give the item back to the engine
  sti_subst     // the element takes the place of the picked one
};

struct tstatus {
  tstatus_inter status = sti_nulo;
  tinter_item item;
};

// Operands that weren't picked are shown as highlighted elements of the construction, until their command ends.
inline constexpr std::uint16_t transient_flags = flag_highlight | flag_removal;
inline bool is_transient(const telement& e) { return (element_flags(e) & transient_flags) == transient_flags; }

// Segments and arcs at a height count as segments and arcs.
constexpr tipo_elem_traj kind_class(tipo_elem_traj kind) { return kind == sg3d ? sgret : kind == ac3d ? accir : kind; }
inline tipo_elem_traj kind_class(const telement& e) { return kind_class(e.kind()); }
// A point, segment, arc or circle.
inline bool is_figure(const telement& e) { return kind_class(e) >= trpon && kind_class(e) <= trcir; }

}  // namespace kv
