/*
 * Passes the data of a loft through a line, with the same calls for reading and for writing, so
 * that both directions keep one order of keys. Keys works on copies of the section and guide
 * inputs and puts them back into the loft only after a read without errors. Map points travel as
 * parallel lists in which one index means one point.
 */
#include <algorithm>

#include "Request/Loft/LoftData.h"
#include "qn/body/QNxBody.h"
#include "yl/feature/Operations.h"

namespace {
constexpr HWxSource Fail{"Request\\RQLoftRequest"};
constexpr std::uint32_t kCannotCreate = 0xE04B6358, kCannotEdit = 0xE04B635A;

// Passes what is true or false as a number.
void PassFlag(YLxLine& line, const wchar_t* key, bool& flag) {
  int number = flag;
  line(key, number);
  flag = number != 0;
}
}  // namespace

void LoftData::Keys(YLxLine& line, bool creates) {
  line(L"Operation", operation_, Operations::kAll);
  // Derived from the operation after a read, since no key of its own carries it.
  if (line.IsReading()) isSurface_ = operation_ == QNxOperationEnum::E_Surface;
  PassFlag(line, L"Closed", closed_);
  if (line.Has(L"MergeSurfaces") || !line.IsReading()) PassFlag(line, L"MergeSurfaces", merges_);

  std::vector<LoftSetInputs> sections = GetSectionInputs(), guides = GetGuideInputs();
  line.List(L"NumSections", sections, [](LoftSetInputs& section, YLxLine& own) { section.Keys(own); });
  if (line.Has(L"NumGuides") || !line.IsReading()) {
    line.List(L"NumGuides", guides, [](LoftSetInputs& guide, YLxLine& own) { guide.GuideKeys(own); });
  }
  PassMapPoints(line);
  line.Later(L"LoftType", type_, QNxLoftTypeEnum::Choices);
  PassAreas(line);
  if (line.Has(L"CenterLineLoft")) {  // of earlier releases, which had no areas
    bool isAlongLine = false;
    PassFlag(line, L"CenterLineLoft", isAlongLine);
    type_ = isAlongLine ? E_CentreLine : E_Rails;
  }
  if (operation_ != QNxOperationEnum::E_Base && operation_ != QNxOperationEnum::E_Surface) {
    line.Later(L"Modify ExistingBodies", blanks_);
  }
  // Writing ends here, as does a failed read, so in both cases the sets stay as they were.
  if (!line.IsReading() || !line.Result().IsOk()) return;
  // Only now, so that whoever asks what a line can have hears of all keys
  const std::uint32_t cannot = creates ? kCannotCreate : kCannotEdit;
  const auto isNone = [](const LoftSetInputs& set) { return !set.GetWires() && !set.GetPoint(); };
  if (std::ranges::any_of(sections, isNone)) line.Try(Fail(cannot, 201));
  if (std::ranges::any_of(guides, isNone)) line.Try(Fail(cannot, 202));
  // The loop ends only because Remove takes the last set out of its list.
  for (Sets* sets : {&Sections(), &rails_}) {  // which the line has changed
    while (!sets->empty()) Remove(*sets, sets->back().get());
  }
  SetCenterLineGuide(nullptr);
  for (const LoftSetInputs& section : sections) AddSection(section);
  for (const LoftSetInputs& guide : guides) AddGuide(guide);
  // Tied last, when the sections and guides have been rebuilt.
  TieAreas();
}

// No line knows the states that name edges for a feature, so the edges stand there themselves.
void LoftData::PassMapPoints(YLxLine& line) {
  if (line.IsReading() && !line.Has(L"CurvePoints")) return;
  std::vector<UloRef<QNxState>> curves;
  std::vector<_GeomId> edges;
  std::vector<double> shares;
  for (const LoftMapPoint& point : mapPoints_) {
    curves.push_back(point.on);
    edges.push_back(point.edge);
    shares.push_back(point.share);
  }
  // If no point lies on an edge, the list is emptied here and can be shorter than the other two.
  if (std::ranges::all_of(edges, &_GeomId::IsEmpty)) edges.clear();
  line(L"CurvePoints", curves);
  line.IfAny(L"CurvePointEdges", edges);
  line(L"Params", shares);
  if (!line.IsReading()) return;
  mapPoints_.assign(curves.size(), {});
  // The curves set the count. Four curves without edges still give four points, each with an empty
  // edge, and a missing share becomes 0.
  edges.resize(curves.size());
  shares.resize(curves.size());
  for (std::size_t i = 0; i < curves.size(); ++i) {
    mapPoints_[i] = {curves[i], edges[i], shares[i]};
    if (edges[i].IsPoint()) mapPoints_[i].edge.kind = static_cast<std::uint32_t>(zox::EntityKind::Edge);
  }
}
