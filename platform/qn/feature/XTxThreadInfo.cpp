#include "qn/feature/XTxThreadInfo.h"

#include <algorithm>
#include <cmath>

#include "qn/node/QNxNode.h"
#include "ulo/Ulo.h"
#include "ulo/UloStream.h"

ULO_REGISTER(QNxThreadAttribute)

namespace {
std::wstring WithPoints(std::wstring number) {
  std::ranges::replace(number, L',', L'.');
  return number;
}

std::wstring Trimmed(const std::wstring& text) {
  constexpr const wchar_t* kBlanks = L" \t\r\n";
  const size_t first = text.find_first_not_of(kBlanks);
  return first == text.npos ? std::wstring() : text.substr(first, text.find_last_not_of(kBlanks) + 1 - first);
}
}  // namespace

// Both profiles stand on a triangle with equal sides as wide as the pitch.
double XTxThreadInfo::calculateRadialDepth() const {
  const double triangle = pitch * std::sqrt(3) / 2;
  return triangle * (Has(kPostVintorRadialDepth) ? 5.0 / 8 : 17.0 / 24);
}

bool XTxThreadInfo::IsEquivalent(const XTxThreadInfo& other) const {
  constexpr std::uint32_t kCompared = E_Internal | E_Inch;
  return kind == other.kind && family == other.family && WithPoints(size) == WithPoints(other.size) &&
         (flags & kCompared) == (other.flags & kCompared) && Trimmed(designation) == Trimmed(other.designation) &&
         threadClass == other.threadClass;
}

void QNxThreadAttribute::make(const UloRef<QNxNode>& feature, const XTxThreadInfo& thread) {
  const auto before = feature->FindAttribute<QNxThreadAttribute>();
  if (before && before->GetThreadInfo() == thread) return;
  if (before) feature->DeleteAttribute(before);
  Ulo::New<QNxThreadAttribute>(Ulo::SegmentOf(feature), feature, thread);
  feature->MarkEdited(true);
}
