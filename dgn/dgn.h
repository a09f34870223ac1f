/* The library `dgn` for C and other languages. It holds one design file at a time, for one caller at a time:
 * InicializaDGN, LeDGN, walks with LeProximoDGN, FinalizaDGN.
 *
 * Handles and texts belong to that file: nobody frees them, and they end with it. Lengths are storage units from the
 * global origin, angles radians, texts Windows-1252. Each function is for its own kind of handle. */
#pragma once
#include <stdbool.h>
#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif

typedef void* tdgn_iterator;
typedef const void* tdgn_element;
typedef const void* tdgn_level;
typedef const void* tdgn_points;
typedef const void* tdgn_numbers;

/* --- the library and its file */

bool InicializaDGN(void); /* counted */
void FinalizaDGN(void);   /* the last one closes the file */
/* True for a design file, of which the iterator walks all that could be read; else the file before it stays open. */
bool LeDGN(const char* file, tdgn_iterator* elements);
int32_t NumModelosDGN(void);
int32_t VersaoDGN(void); /* 7 or 8 */
/* Storage units in a master unit. Model 0 is the one that is walked: the default model or, when that shows nothing, the
 * first that does. */
double EscalaDGN(int32_t model);

/* The state is 0 before the first call; 0 is answered after the last level. V7 has no such list. */
tdgn_level EnumeraLayersDGN(int32_t* state);
uint32_t LeNumeroLayerDGN(tdgn_level level);
const char* LeNomeLayerDGN(tdgn_level level);

/* --- elements; those that are deleted or invisible are passed over */

tdgn_element LeProximoDGN(tdgn_iterator elements); /* 0 at the end */
int32_t TipoDGN(tdgn_element element);
bool e3dDGN(tdgn_element element);
bool eGraficoDGN(tdgn_element element);
uint32_t LeLayerDGN(tdgn_element element);

/* --- lines (3), line strings (4), shapes (6), and curves (11) without the points that only steer their ends */

void LeLinha2DGN(tdgn_element element, double start[3], double end[3]);
void LeLinha3DGN(tdgn_element element, double start[3], double end[3]);
void LePath2DGN(tdgn_element element, tdgn_points* points, int32_t* count);
void LePath3DGN(tdgn_element element, tdgn_points* points, int32_t* count);
void LePoly2DGN(tdgn_element element, tdgn_points* points, int32_t* count);
void LePoly3DGN(tdgn_element element, tdgn_points* points, int32_t* count);
void LeCurva2DGN(tdgn_element element, tdgn_points* points, int32_t* count);
void LeCurva3DGN(tdgn_element element, tdgn_points* points, int32_t* count);

/* The index counts from 0. The pointer is both stored and answered; 0 outside the array. */
const double* LePontos2DGN(tdgn_points points, const double** point, int32_t index);
const double* LePontos3DGN(tdgn_points points, const double** point, int32_t index);
const double* LeDoubleDGN(tdgn_numbers numbers, const double** number, int32_t index);

/* --- ellipses (15) and arcs (16) */

/* Primary axis, secondary axis, rotation, centre x, y. */
const double* LeElipse2DGN(tdgn_element element, const double** record);
/* Primary axis, secondary axis, quaternion w, x, y, z, centre x, y, z. */
const double* LeElipse3DGN(tdgn_element element, const double** record);
/* Start and sweep, then as for the ellipse. */
const double* LeArcoElipse2DGN(tdgn_element element, const double** record);
const double* LeArcoElipse3DGN(tdgn_element element, const double** record);

/* --- NURBS records, in an array of the caller's */

typedef struct {
  int32_t degree;
  bool closed;
  int32_t point_count, knot_count;
  bool rational;
  const double *points, *knots;
} tdgn_nurbs;

const tdgn_nurbs* LeNurbs2DGN(const tdgn_nurbs* curves, const int32_t* index);
const tdgn_nurbs* LeNurbs3DGN(const tdgn_nurbs* curves, const int32_t* index);
int32_t LeGrauNurbs2DGN(const tdgn_nurbs* curve);
int32_t LeGrauNurbs3DGN(const tdgn_nurbs* curve);
bool LeFechadaNurbs2DGN(const tdgn_nurbs* curve);
bool LeFechadaNurbs3DGN(const tdgn_nurbs* curve);
int32_t LeNumPontosControleNurbs2DGN(const tdgn_nurbs* curve);
int32_t LeNumPontosControleNurbs3DGN(const tdgn_nurbs* curve);
int32_t LeNumNosNurbs2DGN(const tdgn_nurbs* curve);
int32_t LeNumNosNurbs3DGN(const tdgn_nurbs* curve);
bool LeRationalNurbs2DGN(const tdgn_nurbs* curve);
bool LeRationalNurbs3DGN(const tdgn_nurbs* curve);
const double* LePontosControleNurbs2DGN(const tdgn_nurbs* curve);
const double* LePontosControleNurbs3DGN(const tdgn_nurbs* curve);
const double* LeNosNurbs2DGN(const tdgn_nurbs* curve);
const double* LeNosNurbs3DGN(const tdgn_nurbs* curve);

/* --- B-splines (27). A closed one comes as the open curve that goes on over its first poles again, so none says that
 * it is closed; one with knots has all of them. */

int32_t LeOrdemBSplineDGN(tdgn_element element);
bool LeMostraCurvaBSplineDGN(tdgn_element element);
bool LeMostraFrameBSplineDGN(tdgn_element element);
bool LeFechadaBSplineDGN(tdgn_element element);
int32_t LeTipoCurvaBSplineDGN(tdgn_element element);
int32_t LeTipoConstrucaoBSplineDGN(tdgn_element element);
bool LeTangentesBesselBSplineDGN(tdgn_element element);
bool LeClTangentsBSplineDGN(tdgn_element element);
bool LeColinearBSplineDGN(tdgn_element element);
bool LeChordlenKnotsBSplineDGN(tdgn_element element);
bool LeZeroStartTanBSplineDGN(tdgn_element element);
bool LeZeroEndTanBSplineDGN(tdgn_element element);
bool LeStoreFullKnotsBSplineDGN(tdgn_element element);
void LePoles2BSplineDGN(tdgn_element element, tdgn_points* poles, int32_t* count);
void LePoles3BSplineDGN(tdgn_element element, tdgn_points* poles, int32_t* count);
/* The array is both stored and answered; it and the count are 0 where there are none. */
tdgn_numbers LePesosBSplineDGN(tdgn_element element, tdgn_numbers* weights, int32_t* count);
tdgn_numbers LeNosBSplineDGN(tdgn_element element, tdgn_numbers* knots, int32_t* count);
const double* LePonteiroPesosBSplineDGN(tdgn_element element);
const double* LePonteiroNosBSplineDGN(tdgn_element element);

/* --- closed chains (14), chains (12), cells (2), definitions of shared cells (34) and placed ones (35). The iterator
 * over the components is both stored and answered; 0 when there are none. */

tdgn_iterator LeCPolyDGN(tdgn_element element, tdgn_iterator* components);
tdgn_iterator LeCPathDGN(tdgn_element element, tdgn_iterator* components);
tdgn_iterator LeCellHdr2DGN(tdgn_element element, tdgn_iterator* components);
tdgn_iterator LeCellHdr3DGN(tdgn_element element, tdgn_iterator* components);
tdgn_iterator LeISymDefDGN(tdgn_element element, tdgn_iterator* components);
tdgn_iterator LeISymRefDGN(tdgn_element element, tdgn_iterator* components);

/* Row by row, for points as rows (x, y, z, 1). A point of the definition goes through the definition's matrix, and then
 * through that of the placed cell which has its name. */
void LeISymDefMatrizDGN(tdgn_element element, double matrix[16]);
void LeISymRefMatrizDGN(tdgn_element element, double matrix[16]);
const char* LeISymDefNomeDGN(tdgn_element element);
const char* LeISymRefNomeDGN(tdgn_element element);
void LeISymDefOrigemDGN(tdgn_element element, double origin[3]);
void LeISymRefOrigemDGN(tdgn_element element, double origin[3]);

#ifdef __cplusplus
}
#endif
