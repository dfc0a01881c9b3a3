/*
 * Passes the options of a shrink-wrap through a line of keys, and answers which parts they exclude
 * or show as boxes. Keys serves reading and writing alike, so both directions keep the same names
 * and order; LimitKeys does this for the four kinds of features, and ListIfAny for the lists.
 * Values that contradict each other are reported through the line. Excludes and BoxOf share one
 * test, which compares occurrence paths from the outside in.
 */
#include "Main/ShrinkWrap/ShrinkWrapOptions.h"

#include <algorithm>

#include "hwx/HWxFormat.h"
#include "yl/YLxLine.h"

ULO_REGISTER(KVxShrinkWrapAttribute)

namespace {
constexpr HWxSource Fail{"Main\\ShrinkWrapOptions"};
constexpr std::uint32_t kNoNumber = 0xE04BF03C;

// Sizes are kept while they don't count, for the user may want them again. Only holes have a least one.
void LimitKeys(YLxLine& line, const std::wstring& kind, const char* size, ShrinkWrapOptions::Limit& limit) {
  const std::wstring least = kind + L" From", most = kind + L" To", any = kind + L" of Any Size";
  const bool hasLeast = kind == L"Holes" || !line.IsByHand();
  line.IfAny(kind.c_str(), limit.isOn);
  line.Replaces({least, most}, {any});
  // A limit that is on but names no bound means any size: "Holes" alone takes all, while "Holes
  // To" sets a window.
  if (line.IsReading() && limit.isOn) limit.isAnySize = !(hasLeast && line.Has(least)) && !line.Has(most);
  // When writing, the key is left out only for a limit that is off and has nothing but default
  // values.
  if (!line.IsWriting() || limit.isOn || !limit.isAnySize || limit.least != 0 || limit.most != 0) {
    line.Later(any.c_str(), limit.isAnySize);
  }
  const auto passLeast = [&] { line.IfAny(least.c_str(), limit.least, size); };
  kind == L"Holes" ? passLeast() : line.Kept(passLeast);
  if (limit.isOn && !limit.isAnySize) {
    line(most.c_str(), limit.most, size);
  } else {
    line.IfAny(most.c_str(), limit.most, size);
  }
  line.CountsIf(limit.isOn, {most, least}, kind + L" true");
  // Equal limits are fine: 2 to 2 passes, 3 to 2 fails. An earlier error is not covered by this
  // one.
  if (line.Result().IsOk() && limit.isOn && !limit.isAnySize && limit.least > limit.most) {
    line.Try(Fail(kNoNumber, 31, kind + HWx::FormatString16(L" from %g to %g", limit.least, limit.most)));
  }
}

// Reads or writes a list that most lines lack.
template <class Items, class Pass>
void ListIfAny(YLxLine& line, const wchar_t* key, Items& items, Pass pass) {
  // An empty list writes no key, and a missing key leaves the list as it is.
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
  // The result refers to the part's own numbers, so the part must outlive it.
  return [&inner = part.Instances()](const QNxPassiveOccPath& path) {
    const std::vector<std::uint32_t>& outer = path.Instances();
    // A path contains the part if it is the beginning of the part's path: 1,2 contains 1,2,5 but
    // not 1,3. The sizes are compared first, or the comparison could run past the end of the
    // shorter one. An empty path contains nothing.
    return !outer.empty() && outer.size() <= inner.size() && std::equal(outer.begin(), outer.end(), inner.begin());
  };
}
}  // namespace

// Most are left out where they are as usual.
void ShrinkWrapOptions::Keys(YLxLine& line) {
  LimitKeys(line, L"Holes", "diameter", holes);
  LimitKeys(line, L"Rounds", "radius", rounds);
  LimitKeys(line, L"Chamfers", "longer distance", chamfers);
  LimitKeys(line, L"Cut Loops", "length of the rim", cutLoops);
  line.Later(L"Remove Features", removesFeatures);
  line.IfAny(L"Patch", patches, "closes what is left of holes and cuts");
  if (line.IsReading() ? line.Has(L"Hidden") : hidden != kStays)
    line(L"Hidden", hidden, "0 all stays, 1 hidden parts go, 2 hidden faces go");
  line.IfAny(L"Visibility", visibility, "0 to 1, how much may be seen of what counts as hidden");
  line.CountsIf(hidden != kStays, {L"Visibility"}, L"Hidden 1 or 2");
  if (line.Result().IsOk() && (visibility < 0 || visibility > 1)) {
    line.Try(Fail(kNoNumber, 75, HWx::FormatString16(L"Visibility = %g, which is not from 0 to 1,", visibility)));
  }
  ListPaths(line, L"Excluded", excluded);
  ListPaths(line, L"Boxes", boxes);
  ListIfAny(line, L"Kept", kept, [](KeptFace& kept, YLxLine& own) {
    // The 64-bit number of the face travels as decimal text and is turned back only when reading.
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
    // A shorter path lies further out. With boxes at 1 and 1,2, the part 1,2,3 gets the box at 1,
    // whatever their order in the list.
    const bool isFurtherOut = outermost.IsEmpty() || path.Instances().size() < outermost.Instances().size();
    if (isFurtherOut && IsAt(part)(path)) outermost = path;
  }
  return outermost;
}
