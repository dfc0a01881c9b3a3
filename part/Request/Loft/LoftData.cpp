/*
 * Owns the sections, rails and centre line of a loft, and turns values into texts of the
 * document's units and back. Other members point into these lists without owning anything, so
 * sections and rails must leave through Remove, which clears those pointers first; the tidying
 * before a request goes the same way. The constructor fixes the units and the default angle, which
 * each new set then receives. Which list counts as the sections depends on whether the loft is a
 * surface, and which guides count depends on its type.
 */
#include "Request/Loft/LoftData.h"

#include <algorithm>

#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxFormat.h"
#include "qn/units/QNxUnitEquationParser.h"
#include "qn/units/QNxUnitUtil.h"

LoftData::LoftData(const UloRef<QNxPart>& part) : InputModel(part) {
  // Comes before the context, which is built from these units; without a part or document they
  // stay unset.
  if (GZxSceneDoc* document = part ? SVxDocUtil::DocumentOf(part) : nullptr) units_ = document->GetUnitMgr();
  const QNxUnitContext context(units_);
  const QNxUnitSystem* system = context.System();
  lengthUnit_ = QNxUnitComplex::Of(QNxUnitMeter().Dimension(), system);
  angleUnit_ = QNxUnitComplex::Of(QNxUnitRadian().Dimension(), system);
  // The core area unit has its value from its initializer by now; only its dimension is used here,
  // the scale comes from the system of the document.
  areaUnit_ = QNxUnitComplex::Of(coreAreaUnit_.Dimension(), system);
  constexpr std::size_t kPi = 12;
  defaultAngle_ = QNxUnitUtil::Format(context, 90.0, 1.0, QNxUnitUtil::E_Degree, true, 0);
  // In radians the right angle becomes an expression, pi and one radian in brackets divided by
  // two, instead of a rounded decimal.
  if (system && system->Angle().type == QNxUnit::E_Radian) {
    defaultAngle_ = L"(" + std::wstring(QNxUnitEquationParser::StringCache(kPi)) + L" " +
                    QNxUnitUtil::Format(1.0, QNxUnitUtil::E_Radian, true) + L")/2";
  }
}

// Sections and rails

LoftSet* LoftData::At(const Sets& sets, int index) {
  return index >= 0 && static_cast<std::size_t>(index) < sets.size() ? sets[static_cast<std::size_t>(index)].get()
                                                                     : nullptr;
}

// Removes a section or rail, and all that points to it.
void LoftData::Remove(Sets& sets, const LoftSet* set) {
  // A null set matches nothing, so a call with an index out of range ends here.
  const auto found = std::ranges::find_if(sets, [set](const auto& one) { return set && one.get() == set; });
  if (found == sets.end()) return;
  // All pointers to the set are cleared before the erase, which destroys it. The graph point
  // itself stays and only loses its section.
  std::ranges::replace(endGuides_, found->get(), nullptr);
  if (current_ == set) current_ = nullptr;
  if (LoftAreaGraphCLPoint* point = graph_ ? graph_->FindPoint(set) : nullptr) point->SetLoftSet(nullptr);
  sets.erase(found);
}

// Only the owning pointers change places. The sets keep their addresses, so end guides, the
// current set and graph points remain valid.
void LoftData::SwapLoftSet(int one, int other) {
  if (GetLoftSet(one) && GetLoftSet(other)) {
    std::swap(Sections()[static_cast<std::size_t>(one)], Sections()[static_cast<std::size_t>(other)]);
  }
}

int LoftData::ReorderSets(int to, int from, bool after) {
  if (!GetLoftSet(to) || !GetLoftSet(from)) return 0;
  Sets& sections = Sections();
  auto moved = std::move(sections[static_cast<std::size_t>(from)]);
  sections.erase(sections.begin() + from);
  // The erase has shifted everything behind `from` down by one. In A B C D, moving A to 2 gives B
  // C A D, with or without `after`, since C now stands at 1. Moving D behind B (to 1, from 3)
  // needs 1 + 1 and gives A B D C.
  const int place = after && from >= to ? to + 1 : to;
  // The limit acts only when the last section is moved behind itself: of three, place 3 becomes 2,
  // the end of the shortened list.
  sections.insert(sections.begin() + std::min(place, static_cast<int>(sections.size())), std::move(moved));
  return 1;
}

LoftGuideSet* LoftData::GetCenterLineGuide() {
  if (!centreLine_) centreLine_ = MakeSet<LoftGuideSet>();
  return centreLine_.get();
}

void LoftData::SetCenterLineGuide(std::unique_ptr<LoftGuideSet> guide) {
  // Compared before the assignment, which destroys the old guide and would leave `current_`
  // dangling.
  if (current_ && current_ == centreLine_.get()) current_ = nullptr;
  centreLine_ = std::move(guide);
}

std::vector<LoftSet*> LoftData::GetGuides() const {
  std::vector<LoftSet*> guides;
  if (type_ != E_Rails) {
    if (centreLine_) guides.push_back(centreLine_.get());
    return guides;
  }
  for (const auto& rail : rails_) guides.push_back(rail.get());
  return guides;
}

// Takes the first free of the two places. A set that isn't a guide, is already there or finds both
// taken is ignored.
void LoftData::SetEndGuide(LoftSet* set) {
  if (!dynamic_cast<LoftGuideSet*>(set) || std::ranges::count(endGuides_, set)) return;
  const auto free = std::ranges::find(endGuides_, nullptr);
  if (free != endGuides_.end()) *free = set;
}

// Without `reset` the guides already chosen stay and only free places are filled, in the order of
// the rails. A chosen rail passes the test again, but SetEndGuide drops the duplicate.
void LoftData::UpdateEndGuides(bool reset) {
  if (reset) endGuides_ = {};
  if (endGuides_[0] && endGuides_[1]) return;
  for (const auto& rail : rails_) {
    bool atEnds = false;
    if (IsGuideAtSectionEnds(rail.get(), atEnds)) SetEndGuide(rail.get());
  }
}

// Sections come first, then the guides that the type of loft uses; rails of a centre line loft add
// no request.
YLxLine::Requests LoftData::GetRequestsBefore() {
  std::vector<SmartPtr<GZxChangeRequest>> requests;
  const auto add = [&](const LoftSet& set) {
    if (const SmartPtr<GZxChangeRequest> request = set.GetRequest()) requests.push_back(request);
  };
  for (const auto& section : Sections()) add(*section);
  for (const LoftSet* guide : GetGuides()) add(*guide);
  return requests;
}

void LoftData::RemoveEmptySets(bool creates) {
  for (Sets* sets : {&Sections(), &rails_}) {
    // Runs backwards because Remove shortens the list; the indices still to come stay right. The
    // section list that isn't in use keeps its empty sets.
    for (std::size_t i = sets->size(); i-- > 0;) {
      if ((*sets)[i]->IsEmpty(creates)) Remove(*sets, (*sets)[i].get());
    }
  }
}

// Values

bool LoftData::GetLengthDoubleFromString(const std::wstring& text, double& value) const {
  value = 0;
  return QNxUnitUtil::EqnIsDouble(text, value, units_, GetFragment(), lengthUnit_);
}
bool LoftData::GetAngleDoubleFromString(const std::wstring& text, double& value) const {
  value = 0;
  return QNxUnitUtil::EqnIsDouble(text, value, units_, GetFragment(), angleUnit_);
}
bool LoftData::GetUnitlessDoubleFromString(const std::wstring& text, double& value) const {
  value = 0;
  return QNxUnitUtil::EqnIsDouble(text, value, units_, GetFragment(), absoluteUnit_);
}

bool LoftData::GetAreaDoubleFromString(const std::wstring& text, double& value) const {
  value = 0;
  return QNxUnitUtil::EqnIsDouble(text, value, units_, GetFragment(), areaUnit_);
}

void LoftData::ConvertLengthDoubleToCoreUnitsString(double value, std::wstring& text) const {
  text = QNxUnitUtil::Format(units_, value, 0.01, QNxUnitUtil::E_Meter, true, 7);
}

// The value is in centimetres: 2.5 becomes 25 millimetres in a metric document, 5.08 becomes 2
// inches. Without a unit system, or with another length unit, the text stays as the caller passed
// it.
void LoftData::ConvertLengthDoubleToCurrentUnitsString(double value, std::wstring& text) const {
  const QNxUnitContext context(units_);
  const QNxUnitSystem* system = context.System();
  if (!system) return;
  if (system->Length().type == QNxUnit::E_Meter) {
    text = QNxUnitUtil::Format(context, value * 10, 0.001, QNxUnitUtil::E_Meter, true, 7);
  } else if (system->Length().type == QNxUnit::E_Inch) {
    text = QNxUnitUtil::Format(context, value / 2.54, 1.0, QNxUnitUtil::E_Inch, true, 7);
  }
}

void LoftData::ConvertAreaDoubleToCoreUnitsString(double value, std::wstring& text) const {
  QNxUnitUtil::ConvertAndDisplayDouble(units_, {}, coreAreaUnit_, value, text, 7);
}
void LoftData::ConvertAreaDoubleToCurrentUnitsString(double value, std::wstring& text) const {
  QNxUnitUtil::ConvertAndDisplayDouble(units_, {}, areaUnit_, value, text, 7);
}

// For the command

void LoftData::ClearBodySel() {
  if (bodyPicks_) bodyPicks_->RemoveAll();
}

LoftData::EConditionType LoftData::GetConditionType() const {
  if (Sections().empty()) return E_Mixed;
  const auto first = Sections().front()->GetTakeOffCondition(), last = Sections().back()->GetTakeOffCondition();
  // Two equal conditions beyond E_Direction also count as mixed, so past this line only the free
  // and the direction case are left. A single section is compared with itself.
  if (first != last || first > LoftSet::E_Direction) return E_Mixed;
  return first == LoftSet::E_Free ? E_AllFree : E_AllDirection;
}

bool LoftData::GetKRVCustomData(GZxChangeRequest::UsageData& data) const {
  // The value is the index into the names, so each list must follow the order of its enum: E_Area
  // is 2 and gives AreaLoft. A value outside the list gives Unknown.
  const auto named = [](int value, std::initializer_list<const wchar_t*> names) -> std::wstring {
    return value >= 0 && static_cast<std::size_t>(value) < names.size() ? names.begin()[value] : L"Unknown";
  };
  data.emplace_back(L"ALoftUIData", std::to_wstring(usage_));
  data.emplace_back(L"ALoftSolid", isSurface_ ? L"Surface" : L"Solid");
  data.emplace_back(L"ALoftBoolOp",
                    named(operation_, {L"Unknown", L"Base", L"Cut", L"Join", L"Intersect", L"Surface"}));
  data.emplace_back(L"ALoftSectionCount", std::to_wstring(GetLoftSetsSize()));
  data.emplace_back(L"ALoftClosedLoop", closed_ ? L"Yes" : L"No");
  data.emplace_back(L"ALoftType", named(type_, {L"Rails", L"Centerline", L"AreaLoft"}));
  data.emplace_back(L"ALoftConditions", named(GetConditionType(), {L"AllFree", L"AllDirection", L"Mixed"}));
  // Without map curves the loft finds the matching points itself, hence Yes.
  data.emplace_back(L"ALoftTransitionAutoMapping", mapCurves_.empty() ? L"Yes" : L"No");
  return true;
}
