/*
 * Moves the inputs of a rectangular pattern between the line of a request and the states of its
 * feature. Keys handles the line and States the feature, each in both directions. The two rows use
 * the same positions, shifted by kSecond for the second row. A row exists if it has a direction:
 * the first must, the second may.
 */
#include "yl/feature/RectPatternRequest.h"

#include "qn/feature/QNxPattern.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/units/QNxReal.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/FeatureVerbs.h"
#include "yl/feature/YLxWorkFeature.h"

using namespace QNxRectangularState;

namespace {
constexpr HWxSource Fail{"yl\\RectPatternRequest"};
constexpr uint32_t kNothing = 0xE04BF275, kNoPart = 0xE04BF202;
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxRectangularArray::g_guid};
const RequestFacts RQxPartRectPatternCreateRequest::facts{kFamily, L"Create Rectangular Pattern", 0x604BF228, kNothing,
                                                          kNoPart};
const RequestFacts RQxPartRectPatternEditRequest::facts{kFamily, L"Edit Rectangular Pattern", 0x604BF229, kNothing,
                                                        kNoPart};
const RequestFacts RQxPartRectPatternReadDataRequest::facts{kFamily, L"Read Rectangular Pattern", 0x604BF22A, kNothing,
                                                            kNoPart};

void KVxRectPatternData::Keys(YLxLine& line, bool creates) {
  KVxPatternData::Keys(line, creates);
  // The index of a row picks its prefix, so row 1 reads "Second Direction", "Second Count" and
  // "Second Spacing".
  const std::wstring prefixes[] = {L"", L"Second "};
  for (size_t i = 0; i < rows_.size(); ++i) {
    Row& row = rows_[i];
    if (line.IsWriting() && !row.direction) continue;
    const std::wstring direction = prefixes[i] + L"Direction", count = prefixes[i] + L"Count",
                       spacing = prefixes[i] + L"Spacing";
    YLxWorkFeature::Pass(line, direction, GetContainingPart(), row.direction);
    // Asked after the direction has passed, since a row typed by hand needs count and spacing only
    // once it has a direction.
    const bool isNeeded = line.IsByHand() && row.direction;
    isNeeded ? line(count.c_str(), row.count) : line.Later(count.c_str(), row.count);
    isNeeded ? line(spacing.c_str(), row.spacing) : line.Later(spacing.c_str(), row.spacing);
    line.CountsIf(!!row.direction, {count, spacing}, direction);
  }
}

UloRef<QNxFeature> KVxRectPatternData::MakeFeature(const UloRef<QNxTemplate>& made) const {
  return QNx::Make<QNxRectangularPattern>(GetContainingPart()->GetFragment(), made, -2);
}

void KVxRectPatternData::States(FeatureStates& states) {
  // Reading is let through without a direction, because the rows are only filled from the states
  // below.
  if (!PassFeatures(states) || !(states.IsReading() || rows_[0].direction)) return states.Try(Fail(kNothing, 44));
  for (size_t i = 0; i < rows_.size(); ++i) {
    Row& row = rows_[i];
    if (!states.IsReading() && !row.direction) {
      // Without this, an edit that takes the second row away would leave its old direction, count
      // and spacing in the feature.
      for (const size_t position : {kDirection, kCount, kSpacing}) states.Clear(i * kSecond + position);
      continue;
    }
    states.Reference(i * kSecond + kDirection, row.direction);
    states.Parameter(i * kSecond + kCount, row.count, QNxUnitConstant());
    states.Parameter(i * kSecond + kSpacing, row.spacing, QNxUnitMeter());
  }
  ShowDimensions(states);
}

std::vector<std::size_t> KVxRectPatternData::GetFamilyParameters() const {
  // Both rows are named, even when the pattern has only one.
  return {kCount, kSpacing, kSecond + kCount, kSecond + kSpacing};
}
