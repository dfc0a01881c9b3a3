#include "yl/QNxUseEdgeReq.h"

#include "qn/QNxGeometry2.h"
#include "qn/QNxGeometry3.h"
#include "qn/QNxPart.h"
#include "qn/QNxSketch.h"

YLX_REGISTER_REQUEST(QNxUseEdgeReq)

static constexpr HWxSource Fail{"yl\\QNxUseEdgeReq"};

void QNxUseEdgeReq::Inputs(YLxLine& line) {
  line(L"Sketch", sketch_);
  line(L"Part", part_);
  line(L"Point", point_);
}

HWxResult QNxUseEdgeReq::_Execute(GZxSceneDoc*) {
  return QNxSketchUtil::ProjectPoint(sketch_, point_) ? HWxResult() : Fail(0xE04BF203, 101);
}
