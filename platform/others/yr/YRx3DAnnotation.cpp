#include "others/yr/YRx3DAnnotation.h"

#include "ulo/UloStream.h"

ULO_REGISTER(YRx3daNode)
ULO_REGISTER(YRx3daItem)
ULO_REGISTER(YRx3DAnnotation)
ULO_REGISTER(YRx3daToleranceFeature)
ULO_REGISTER(YRx3daDRF)
ULO_REGISTER(YRx3DSymbol)

bool YRx3DSymbol::IsUnderGeneralNote(UloRef<YRx3DAnnotation>& note) const {
  note = generalNote_;
  return !!note;
}
