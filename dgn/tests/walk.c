/* dgn_walk LIBRARY FILE: loads the library as a program in another language would, looks for all its names, and lists
 * the file. */
#include "dgn/dgn.h"

#include <dlfcn.h>
#include <stdio.h>

static const char* const names[] = {"InicializaDGN",
                                    "FinalizaDGN",
                                    "LeDGN",
                                    "NumModelosDGN",
                                    "VersaoDGN",
                                    "EscalaDGN",
                                    "EnumeraLayersDGN",
                                    "LeNumeroLayerDGN",
                                    "LeNomeLayerDGN",
                                    "LeProximoDGN",
                                    "TipoDGN",
                                    "e3dDGN",
                                    "eGraficoDGN",
                                    "LeLayerDGN",
                                    "LeLinha2DGN",
                                    "LeLinha3DGN",
                                    "LePath2DGN",
                                    "LePath3DGN",
                                    "LePoly2DGN",
                                    "LePoly3DGN",
                                    "LeCurva2DGN",
                                    "LeCurva3DGN",
                                    "LePontos2DGN",
                                    "LePontos3DGN",
                                    "LeDoubleDGN",
                                    "LeElipse2DGN",
                                    "LeElipse3DGN",
                                    "LeArcoElipse2DGN",
                                    "LeArcoElipse3DGN",
                                    "LeNurbs2DGN",
                                    "LeNurbs3DGN",
                                    "LeGrauNurbs2DGN",
                                    "LeFechadaNurbs2DGN",
                                    "LeNumPontosControleNurbs2DGN",
                                    "LeNumNosNurbs2DGN",
                                    "LeRationalNurbs2DGN",
                                    "LePontosControleNurbs2DGN",
                                    "LeNosNurbs2DGN",
                                    "LeGrauNurbs3DGN",
                                    "LeFechadaNurbs3DGN",
                                    "LeNumPontosControleNurbs3DGN",
                                    "LeNumNosNurbs3DGN",
                                    "LeRationalNurbs3DGN",
                                    "LePontosControleNurbs3DGN",
                                    "LeNosNurbs3DGN",
                                    "LeOrdemBSplineDGN",
                                    "LeMostraCurvaBSplineDGN",
                                    "LeMostraFrameBSplineDGN",
                                    "LeFechadaBSplineDGN",
                                    "LeTipoCurvaBSplineDGN",
                                    "LeTipoConstrucaoBSplineDGN",
                                    "LeTangentesBesselBSplineDGN",
                                    "LeClTangentsBSplineDGN",
                                    "LeColinearBSplineDGN",
                                    "LeChordlenKnotsBSplineDGN",
                                    "LeZeroStartTanBSplineDGN",
                                    "LeZeroEndTanBSplineDGN",
                                    "LeStoreFullKnotsBSplineDGN",
                                    "LePoles2BSplineDGN",
                                    "LePoles3BSplineDGN",
                                    "LePesosBSplineDGN",
                                    "LeNosBSplineDGN",
                                    "LePonteiroPesosBSplineDGN",
                                    "LePonteiroNosBSplineDGN",
                                    "LeCPolyDGN",
                                    "LeCPathDGN",
                                    "LeCellHdr2DGN",
                                    "LeCellHdr3DGN",
                                    "LeISymDefDGN",
                                    "LeISymRefDGN",
                                    "LeISymDefMatrizDGN",
                                    "LeISymRefMatrizDGN",
                                    "LeISymDefNomeDGN",
                                    "LeISymRefNomeDGN",
                                    "LeISymDefOrigemDGN",
                                    "LeISymRefOrigemDGN"};

static void* library;

#define CALL(name) (__extension__(__typeof__(&name)) dlsym(library, #name))

static void walk(tdgn_iterator elements, double scale) {
  for (tdgn_element element; (element = CALL(LeProximoDGN)(elements));) {
    if (!CALL(eGraficoDGN)(element)) continue;
    const int type = CALL(TipoDGN)(element);
    printf(" %d@%u", type, CALL(LeLayerDGN)(element));
    if (type == 3) {
      double start[3], end[3];
      (CALL(e3dDGN)(element) ? CALL(LeLinha3DGN) : CALL(LeLinha2DGN))(element, start, end);
      printf(" to %g %g %g", end[0] / scale, end[1] / scale, end[2] / scale);
    }
    tdgn_iterator components = 0;
    if (type == 2) CALL(LeCellHdr2DGN)(element, &components);
    if (type == 12) CALL(LeCPathDGN)(element, &components);
    if (type == 14) CALL(LeCPolyDGN)(element, &components);
    if (type == 34) CALL(LeISymDefDGN)(element, &components);
    if (!components) continue;
    printf(" (");
    walk(components, scale);
    printf(" )");
  }
}

int main(int count, char** arguments) {
  if (count != 3 || !(library = dlopen(arguments[1], RTLD_NOW))) return 2;
  int found = 0;
  for (size_t i = 0; i < sizeof names / sizeof *names; ++i) {
    if (dlsym(library, names[i])) ++found;
    else printf("no %s\n", names[i]);
  }
  printf("%d names\n", found);

  tdgn_iterator elements;
  if (!CALL(InicializaDGN)() || !CALL(LeDGN)(arguments[2], &elements)) return 1;
  printf("V%d, %d model\n", CALL(VersaoDGN)(), CALL(NumModelosDGN)());
  int32_t state = 0;
  for (tdgn_level level; (level = CALL(EnumeraLayersDGN)(&state));)
    printf("level %u %s\n", CALL(LeNumeroLayerDGN)(level), CALL(LeNomeLayerDGN)(level));
  walk(elements, CALL(EscalaDGN)(0));
  CALL(FinalizaDGN)();
  return 0;
}
