#include "Main/ShrinkWrap/ShrinkWrapOptions.h"

#include <algorithm>

#include "hwx/HWxFormat.h"
#include "yl/YLxLine.h"

ULO_REGISTER(KVxShrinkWrapAttribute)

namespace {
constexpr HWxSource Fail{"Main\\ShrinkWrapOptions"};
constexpr std::uint32_t kNoNumber = 0xE04BF03C;

// Sizes are kept while they don't count, for the user may want them again.
void LimitKeys(YLxLine& line, const std::wstring& kind, ShrinkWrapOptions::Limit& limit) {
  line.IfAny(kind.c_str(), limit.isOn);
  if (line.IsReading() && limit.isOn) {
    limit.isAnySize = !line.Has((kind + L" From").c_str()) && !line.Has((kind + L" To").c_str());
  }
  if (!line.IsWriting() || limit.isOn || !limit.isAnySize) {
    line.Later((kind + L" of Any Size").c_str(), limit.isAnySize);
  }
  line.IfAny((kind + L" From").c_str(), limit.least);
  const std::wstring most = kind + L" To";
  if (limit.isOn && !limit.isAnySize) {
    line(most.c_str(), limit.most);
  } else {
    line.IfAny(most.c_str(), limit.most);
  }
  line.CountsIf(limit.isOn, most, kind + L" false");
  line.CountsIf(limit.isOn, kind + L" From", kind + L" false");
  if (line.Result().IsOk() && limit.isOn && !limit.isAnySize && limit.least > limit.most) {
    line.Try(Fail(kNoNumber, 31, kind + HWx::FormatString16(L" from %g to %g", limit.least, limit.most)));
  }
}

// Reads or writes a list that most lines lack.
template <class Items, class Pass>
void ListIfAny(YLxLine& line, const wchar_t* key, Items& items, Pass pass) {
  if (line.IsReading() ? line.Has(key) : !items.empty()) line.List(key, items, pass);
}

void ListPaths(YLxLine& line, const std::wstring& key, std::vector<QNxPassiveOccPath>& paths) {
  ListIfAny(line, key.c_str(), paths, [&](QNxPassiveOccPath& path, YLxLine& own) {
    std::vector<std::uint32_t> instances = path.Instances();
    own((key + L" Occurrence").c_str(), instances);
    path = QNxPassiveOccPath(instances);
  });
}

// Whether a part is what stands at a path, or in it
auto IsAt(const QNxPassiveOccPath& part) {
  return [&inner = part.Instances()](const QNxPassiveOccPath& path) {
    const std::vector<std::uint32_t>& outer = path.Instances();
    return !outer.empty() && outer.size() <= inner.size() && std::equal(outer.begin(), outer.end(), inner.begin());
  };
}
}  // namespace

// Most are left out where they are as usual.
void ShrinkWrapOptions::Keys(YLxLine& line) {
  LimitKeys(line, L"Holes", holes);
  LimitKeys(line, L"Rounds", rounds);
  LimitKeys(line, L"Chamfers", chamfers);
  LimitKeys(line, L"Cut Loops", cutLoops);
  line.Later(L"Remove Features", removesFeatures);
  line.IfAny(L"Patch", patches);
  if (line.IsReading() ? line.Has(L"Hidden") : hidden != kStays)
    line(L"Hidden", hidden, "0 all stays, 1 hidden parts go, 2 hidden faces go");
  line.IfAny(L"Visibility", visibility);
  if (line.Result().IsOk() && (visibility < 0 || visibility > 1)) {
    line.Try(Fail(kNoNumber, 75, HWx::FormatString16(L"Visibility = %g, which is not from 0 to 1,", visibility)));
  }
  ListPaths(line, L"Excluded", excluded);
  ListPaths(line, L"Boxes", boxes);
  ListIfAny(line, L"Kept", kept, [](KeptFace& kept, YLxLine& own) {
    std::wstring face = std::to_wstring(kept.face);
    own(L"Kept Body", kept.body);
    own(L"Kept Face", face);
    if (own.IsReading()) kept.face = std::wcstoull(face.c_str(), nullptr, 10);
  });
}

bool ShrinkWrapOptions::Excludes(const QNxPassiveOccPath& part) const {
  return std::ranges::any_of(excluded, IsAt(part));
}

QNxPassiveOccPath ShrinkWrapOptions::BoxOf(const QNxPassiveOccPath& part) const {
  QNxPassiveOccPath outermost;
  for (const QNxPassiveOccPath& path : boxes) {
    const bool isFurtherOut = outermost.IsEmpty() || path.Instances().size() < outermost.Instances().size();
    if (isFurtherOut && IsAt(part)(path)) outermost = path;
  }
  return outermost;
}
