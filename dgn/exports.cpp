// The functions of dgn.h. A handle is the address of a part of the design.
#include "dgn/design.hpp"
#include "dgn/dgn.h"

#include <algorithm>
#include <deque>
#include <new>
#include <optional>
#include <unordered_map>
#include <utility>

using namespace kv::dgn;

namespace {

struct titerator {
  const tdesign_element *next, *end;
};

// Start and sweep, then the record of the ellipse.
struct tarc_records {
  std::array<double, 7> flat;
  std::array<double, 11> spatial;
};

struct topen_file {
  tdesign design;
  std::deque<titerator> iterators;
  std::unordered_map<tdgn_element, tarc_records> records;
};

int users = 0;
std::optional<topen_file> current;

const tdesign_element& element_of(tdgn_element handle) {
  static const tdesign_element none;
  return handle ? *static_cast<const tdesign_element*>(handle) : none;
}

// Empty for an element of another kind.
template <class T>
const T& data_of(tdgn_element handle) {
  static const T none;
  const T* data = std::get_if<T>(&element_of(handle).data);
  return data ? *data : none;
}

template <class T>
const void* give(const std::vector<T>& array, const void** handle, int32_t* count) {
  *count = static_cast<int32_t>(array.size());
  return *handle = array.empty() ? nullptr : &array;
}

template <class T>
const T* item_of(const void* handle, int32_t index) {
  const auto* array = static_cast<const std::vector<T>*>(handle);
  return array && index >= 0 && index < std::ssize(*array) ? &(*array)[index] : nullptr;
}

// No exception may reach a caller in C.
tdgn_iterator iterator_over(const tdesign_element* first, std::size_t count) try {
  return &current->iterators.emplace_back(titerator{first, first + count});
} catch (const std::bad_alloc&) {
  return nullptr;
}

tdgn_iterator components_of(tdgn_element handle) {
  const tdesign_element& header = element_of(handle);
  return header.components == 0 ? nullptr : iterator_over(&header + 1, header.components);
}

template <std::size_t size>
const double* record_of(tdgn_element handle, std::array<double, size> tarc_records::*form, std::size_t from) try {
  const auto* round = std::get_if<tellipse>(&element_of(handle).data);
  if (!round) return nullptr;
  const auto& [start, sweep, a, b, rotation, q, centre] = *round;
  tarc_records& records = current->records[handle];
  records = {{start, sweep, a, b, rotation, centre[0], centre[1]},
             {start, sweep, a, b, q[0], q[1], q[2], q[3], centre[0], centre[1], centre[2]}};
  return &(records.*form)[from];
} catch (const std::bad_alloc&) {
  return nullptr;
}

int32_t spline_bits(tdgn_element handle, int first, int count = 1) {
  return static_cast<int32_t>(data_of<tspline>(handle).flags >> first & ((1u << count) - 1));
}

void write_matrix(const tshared_cell& placed, double* matrix) {
  for (int row = 0; row < 4; ++row) {
    for (int column = 0; column < 3; ++column) *matrix++ = row < 3 ? placed.matrix[column][row] : placed.origin[column];
    *matrix++ = row < 3 ? 0 : 1;
  }
}

}  // namespace

// --- the library and its file

bool InicializaDGN() {
  if (users == 0 && !can_start()) return false;
  ++users;
  return true;
}

void FinalizaDGN() {
  if (users > 0 && --users == 0) current.reset();
}

bool LeDGN(const char* file, tdgn_iterator* elements) try {
  *elements = nullptr;
  if (users == 0 || !file) return false;
  tdesign design = read_design(kv::tpath(file));
  if (design.scales.empty()) return false;
  current = topen_file{std::move(design)};
  *elements = iterator_over(current->design.elements.data(), current->design.elements.size());
  return *elements != nullptr;
} catch (const std::bad_alloc&) {
  return false;
}

int32_t NumModelosDGN() { return current ? static_cast<int32_t>(current->design.scales.size()) : 0; }
int32_t VersaoDGN() { return current ? current->design.version : 0; }
double EscalaDGN(int32_t model) { return model >= 0 && model < NumModelosDGN() ? current->design.scales[model] : 0; }

tdgn_level EnumeraLayersDGN(int32_t* state) {
  const tlevel* level = current ? item_of<tlevel>(&current->design.levels, *state) : nullptr;
  if (level) ++*state;
  return level;
}

uint32_t LeNumeroLayerDGN(tdgn_level level) { return static_cast<const tlevel*>(level)->number; }
const char* LeNomeLayerDGN(tdgn_level level) { return static_cast<const tlevel*>(level)->name.c_str(); }

// --- elements

tdgn_element LeProximoDGN(tdgn_iterator elements) {
  auto* walk = static_cast<titerator*>(elements);
  if (!walk || walk->next == walk->end) return nullptr;
  return std::exchange(walk->next, walk->next + 1 + walk->next->components);
}

int32_t TipoDGN(tdgn_element element) { return element_of(element).type; }
bool e3dDGN(tdgn_element element) { return element_of(element).three_d; }
bool eGraficoDGN(tdgn_element element) { return element_of(element).graphic; }
uint32_t LeLayerDGN(tdgn_element element) { return element_of(element).level; }

// --- lines, line strings, shapes and curves

void LeLinha2DGN(tdgn_element element, double start[3], double end[3]) {
  LeLinha3DGN(element, start, end);
  start[2] = end[2] = 0;
}

void LeLinha3DGN(tdgn_element element, double start[3], double end[3]) {
  const tpoints& points = data_of<tpoints>(element);
  std::ranges::copy(points.empty() ? tvector() : points.front(), start);
  std::ranges::copy(points.empty() ? tvector() : points.back(), end);
}

void LePath2DGN(tdgn_element element, tdgn_points* points, int32_t* count) {
  give(data_of<tpoints>(element), points, count);
}
void LePath3DGN(tdgn_element element, tdgn_points* points, int32_t* count) {
  give(data_of<tpoints>(element), points, count);
}
void LePoly2DGN(tdgn_element element, tdgn_points* points, int32_t* count) {
  give(data_of<tpoints>(element), points, count);
}
void LePoly3DGN(tdgn_element element, tdgn_points* points, int32_t* count) {
  give(data_of<tpoints>(element), points, count);
}
void LeCurva2DGN(tdgn_element element, tdgn_points* points, int32_t* count) {
  give(data_of<tpoints>(element), points, count);
}
void LeCurva3DGN(tdgn_element element, tdgn_points* points, int32_t* count) {
  give(data_of<tpoints>(element), points, count);
}

const double* LePontos2DGN(tdgn_points points, const double** point, int32_t index) {
  return LePontos3DGN(points, point, index);
}

const double* LePontos3DGN(tdgn_points points, const double** point, int32_t index) {
  const tvector* found = item_of<tvector>(points, index);
  return *point = found ? found->data() : nullptr;
}

const double* LeDoubleDGN(tdgn_numbers numbers, const double** number, int32_t index) {
  return *number = item_of<double>(numbers, index);
}

// --- ellipses and arcs

const double* LeElipse2DGN(tdgn_element element, const double** record) {
  return *record = record_of(element, &tarc_records::flat, 2);
}
const double* LeElipse3DGN(tdgn_element element, const double** record) {
  return *record = record_of(element, &tarc_records::spatial, 2);
}
const double* LeArcoElipse2DGN(tdgn_element element, const double** record) {
  return *record = record_of(element, &tarc_records::flat, 0);
}
const double* LeArcoElipse3DGN(tdgn_element element, const double** record) {
  return *record = record_of(element, &tarc_records::spatial, 0);
}

// --- NURBS records

const tdgn_nurbs* LeNurbs2DGN(const tdgn_nurbs* curves, const int32_t* index) { return curves + *index; }
const tdgn_nurbs* LeNurbs3DGN(const tdgn_nurbs* curves, const int32_t* index) { return curves + *index; }
int32_t LeGrauNurbs2DGN(const tdgn_nurbs* curve) { return curve->degree; }
int32_t LeGrauNurbs3DGN(const tdgn_nurbs* curve) { return curve->degree; }
bool LeFechadaNurbs2DGN(const tdgn_nurbs* curve) { return curve->closed; }
bool LeFechadaNurbs3DGN(const tdgn_nurbs* curve) { return curve->closed; }
int32_t LeNumPontosControleNurbs2DGN(const tdgn_nurbs* curve) { return curve->point_count; }
int32_t LeNumPontosControleNurbs3DGN(const tdgn_nurbs* curve) { return curve->point_count; }
int32_t LeNumNosNurbs2DGN(const tdgn_nurbs* curve) { return curve->knot_count; }
int32_t LeNumNosNurbs3DGN(const tdgn_nurbs* curve) { return curve->knot_count; }
bool LeRationalNurbs2DGN(const tdgn_nurbs* curve) { return curve->rational; }
bool LeRationalNurbs3DGN(const tdgn_nurbs* curve) { return curve->rational; }
const double* LePontosControleNurbs2DGN(const tdgn_nurbs* curve) { return curve->points; }
const double* LePontosControleNurbs3DGN(const tdgn_nurbs* curve) { return curve->points; }
const double* LeNosNurbs2DGN(const tdgn_nurbs* curve) { return curve->knots; }
const double* LeNosNurbs3DGN(const tdgn_nurbs* curve) { return curve->knots; }

// --- B-splines

int32_t LeOrdemBSplineDGN(tdgn_element element) { return data_of<tspline>(element).order(); }
bool LeMostraCurvaBSplineDGN(tdgn_element element) { return spline_bits(element, 5); }
bool LeMostraFrameBSplineDGN(tdgn_element element) { return spline_bits(element, 6); }
bool LeFechadaBSplineDGN(tdgn_element element) { return spline_bits(element, 8); }
int32_t LeTipoCurvaBSplineDGN(tdgn_element element) { return spline_bits(element, 9, 8); }
int32_t LeTipoConstrucaoBSplineDGN(tdgn_element element) { return spline_bits(element, 17, 4); }
bool LeTangentesBesselBSplineDGN(tdgn_element element) { return spline_bits(element, 21); }
bool LeClTangentsBSplineDGN(tdgn_element element) { return spline_bits(element, 22); }
bool LeColinearBSplineDGN(tdgn_element element) { return spline_bits(element, 23); }
bool LeChordlenKnotsBSplineDGN(tdgn_element element) { return spline_bits(element, 24); }
bool LeZeroStartTanBSplineDGN(tdgn_element element) { return spline_bits(element, 25); }
bool LeZeroEndTanBSplineDGN(tdgn_element element) { return spline_bits(element, 26); }
bool LeStoreFullKnotsBSplineDGN(tdgn_element element) { return spline_bits(element, 27); }

void LePoles2BSplineDGN(tdgn_element element, tdgn_points* poles, int32_t* count) {
  give(data_of<tspline>(element).poles, poles, count);
}
void LePoles3BSplineDGN(tdgn_element element, tdgn_points* poles, int32_t* count) {
  give(data_of<tspline>(element).poles, poles, count);
}
tdgn_numbers LePesosBSplineDGN(tdgn_element element, tdgn_numbers* weights, int32_t* count) {
  return give(data_of<tspline>(element).weights, weights, count);
}
tdgn_numbers LeNosBSplineDGN(tdgn_element element, tdgn_numbers* knots, int32_t* count) {
  return give(data_of<tspline>(element).knots, knots, count);
}
const double* LePonteiroPesosBSplineDGN(tdgn_element element) {
  return item_of<double>(&data_of<tspline>(element).weights, 0);
}
const double* LePonteiroNosBSplineDGN(tdgn_element element) {
  return item_of<double>(&data_of<tspline>(element).knots, 0);
}

// --- chains and cells

tdgn_iterator LeCPolyDGN(tdgn_element element, tdgn_iterator* components) {
  return *components = components_of(element);
}
tdgn_iterator LeCPathDGN(tdgn_element element, tdgn_iterator* components) {
  return *components = components_of(element);
}
tdgn_iterator LeCellHdr2DGN(tdgn_element element, tdgn_iterator* components) {
  return *components = components_of(element);
}
tdgn_iterator LeCellHdr3DGN(tdgn_element element, tdgn_iterator* components) {
  return *components = components_of(element);
}
tdgn_iterator LeISymDefDGN(tdgn_element element, tdgn_iterator* components) {
  return *components = components_of(element);
}
tdgn_iterator LeISymRefDGN(tdgn_element element, tdgn_iterator* components) {
  return *components = components_of(element);
}

void LeISymDefMatrizDGN(tdgn_element element, double matrix[16]) {
  const auto [x, y, z] = data_of<tshared_cell>(element).origin;
  write_matrix({.origin = {-x, -y, -z}}, matrix);
}

void LeISymRefMatrizDGN(tdgn_element element, double matrix[16]) {
  write_matrix(data_of<tshared_cell>(element), matrix);
}
const char* LeISymDefNomeDGN(tdgn_element element) { return data_of<tshared_cell>(element).name.c_str(); }
const char* LeISymRefNomeDGN(tdgn_element element) { return LeISymDefNomeDGN(element); }
void LeISymDefOrigemDGN(tdgn_element element, double origin[3]) {
  std::ranges::copy(data_of<tshared_cell>(element).origin, origin);
}
void LeISymRefOrigemDGN(tdgn_element element, double origin[3]) { LeISymDefOrigemDGN(element, origin); }
