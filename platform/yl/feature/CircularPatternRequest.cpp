/*
 * Ties the inputs of a circular pattern to the feature that carries them, for the create, edit and
 * read requests, which share one family and the same two failure codes. Keys passes the inputs
 * through the text line after those common to all patterns, MakeFeature supplies the feature
 * object, and States connects axis, count and angle to their positions in it.
 */
#include "yl/feature/CircularPatternRequest.h"

#include "qn/feature/QNxPattern.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/units/QNxReal.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/YLxWorkFeature.h"

using namespace QNxCircularState;

namespace {
constexpr HWxSource Fail{"yl\\CircularPatternRequest"};
constexpr uint32_t kNothing = 0xE04BF275, kNoPart = 0xE04BF202;
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxPolarArray::g_guid};
const RequestFacts RQxPartCircularPatternCreateRequest::facts{kFamily, L"Create Circular Pattern", 0x604BF239, kNothing,
                                                              kNoPart};
const RequestFacts RQxPartCircularPatternEditRequest::facts{kFamily, L"Edit Circular Pattern", 0x604BF23A, kNothing,
                                                            kNoPart};
const RequestFacts RQxPartCircularPatternReadDataRequest::facts{kFamily, L"Read Circular Pattern", 0x604BF23B, kNothing,
                                                                kNoPart};

void KVxCircularPatternData::Keys(YLxLine& line, bool creates) {
  KVxPatternData::Keys(line, creates);
  YLxWorkFeature::Pass(line, L"Axis", GetContainingPart(), axis_);
  line(L"Count", count_);
  line(L"Angle", angle_, "from the first to the last, 360 deg all round");
}

UloRef<QNxFeature> KVxCircularPatternData::MakeFeature(const UloRef<QNxTemplate>& made) const {
  return QNx::Make<QNxPolarPattern>(GetContainingPart()->GetFragment(), made, -2);
}

void KVxCircularPatternData::States(FeatureStates& states) {
  // Only a read may go on without an axis; otherwise a missing one fails with kNothing, just as
  // features that do not pass, before axis, count or angle is handed over.
  if (!PassFeatures(states) || !(states.IsReading() || axis_)) return states.Try(Fail(kNothing, 44));
  states.Reference(kAxis, axis_);
  states.Parameter(kCount, count_, QNxUnitConstant());
  // The unit given here is the radian, though the text may name another, as the default "360 deg"
  // does.
  states.Parameter(kAngle, angle_, QNxUnitRadian());
  ShowDimensions(states);
}

std::vector<std::size_t> KVxCircularPatternData::GetFamilyParameters() const { return {kCount, kAngle}; }
