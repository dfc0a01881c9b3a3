/*
 * Passes its three inputs on the line, projects the point into the sketch and fails when the
 * projection gives nothing back.
 */
#include "yl/feature/QNxUseEdgeReq.h"

#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"

static constexpr HWxSource Fail{"yl\\QNxUseEdgeReq"};

void QNxUseEdgeReq::Inputs(YLxLine& line) {
  line(L"Sketch", sketch_);
  line(L"Part", part_);
  line(L"Point", point_);
}

HWxResult QNxUseEdgeReq::_Execute(GZxSceneDoc*) {
  return QNxSketchUtil::ProjectPoint(sketch_, point_) ? HWxResult() : Fail(0xE04BF203, 101);
}
