/*
 * Turns one length into text in the document's units, or metres without a document, and uses it
 * for both depth and diameter.
 */
#include "Request/HoleData.h"

#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "qn/units/QNxUnitUtil.h"

void HoleData::InitUnits(bool, double length) {
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(component_);
  const UloRef<QNxUnitManager> units = document ? document->GetUnitMgr() : nullptr;
  const QNxUnitComplex shown = units ? units->CurrentSystem()->InstanceLength() : QNxUnitMeter();
  QNxUnitUtil::ConvertAndDisplayDouble(units, {}, shown, length, depth_);
  diameter_ = depth_;
}
