/*
 * Defines the error for a null wire and instantiates the path template for planar and 3D loops.
 */
#include "qn/sketch/QNxPath.h"

ULO_REGISTER(QNxPath)
ULO_REGISTER(QNxPath3)

static constexpr HWxSource Fail{"qn\\QNxPath"};

template <class Wire, class Loop>
HWxResult QNxPathOf<Wire, Loop>::Torn() {
  return Fail(0xE00D0124, 12);
}

template class QNxPathOf<QNxWire2d, QNxLoop>;
template class QNxPathOf<QNxWire3d, QNxLoop3>;
