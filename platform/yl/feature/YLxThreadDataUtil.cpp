#include "yl/feature/YLxThreadDataUtil.h"

#include <algorithm>
#include <cmath>

#include "hwx/HWxFormat.h"
#include "hwx/HWxText.h"

namespace {
// Metric threads in millimetres, by ISO 262. The first pitch is the coarse one, the others are fine; 0: none.
constexpr struct {
  double diameter, pitches[3];
} kMetric[] = {
    {1, {0.25}},
    {1.2, {0.25}},
    {1.4, {0.3}},
    {1.6, {0.35}},
    {1.8, {0.35}},
    {2, {0.4}},
    {2.5, {0.45}},
    {3, {0.5}},
    {3.5, {0.6}},
    {4, {0.7}},
    {5, {0.8}},
    {6, {1}},
    {7, {1}},
    {8, {1.25, 1}},
    {10, {1.5, 1.25, 1}},
    {12, {1.75, 1.5, 1.25}},
    {14, {2, 1.5}},
    {16, {2, 1.5}},
    {18, {2.5, 2, 1.5}},
    {20, {2.5, 2, 1.5}},
    {22, {2.5, 2, 1.5}},
    {24, {3, 2}},
    {27, {3, 2}},
    {30, {3.5, 2}},
    {33, {3.5, 2}},
    {36, {4, 3}},
    {39, {4, 3}},
    {42, {4.5, 3}},
    {45, {4.5, 3}},
    {48, {5, 3}},
    {52, {5, 4}},
    {56, {5.5, 4}},
    {60, {5.5, 4}},
    {64, {6, 4}},
};

std::vector<XTxThreadInfo> MakeTable() {
  std::vector<XTxThreadInfo> table;
  for (const auto& [diameter, pitches] : kMetric) {
    for (const double pitch : pitches) {
      if (pitch == 0) continue;
      XTxThreadInfo thread{.size = HWx::FormatString16(L"%g", diameter),
                           .designation = HWx::FormatString16(L"M%gx%g", diameter, pitch),
                           .family = L"ISO Metric",
                           .threadClass = L"6g",
                           .diameter = diameter / 10,
                           .pitch = pitch / 10};
      table.push_back(thread);
      thread.threadClass = L"6H";
      thread.flags = XTxThreadInfo::E_Internal;
      table.push_back(thread);
    }
  }
  return table;
}
}  // namespace

const std::vector<XTxThreadInfo>& YLxThreadDataUtil::GetThreadData() {
  static const std::vector<XTxThreadInfo> table = MakeTable();
  return table;
}

std::wstring YLxThreadDataUtil::NearestTo(const std::wstring& designation) {
  const std::size_t digits = designation.find_first_of(L"0123456789");
  const double wanted = digits == designation.npos ? 0 : HWxText::ToDouble(designation.substr(digits)) / 10;
  std::vector<XTxThreadInfo> nearest = GetThreadData();
  std::ranges::stable_sort(nearest, {}, [wanted](const auto& thread) { return std::abs(thread.diameter - wanted); });
  std::wstring text;
  for (std::size_t i = 0; i < 4; ++i) {
    text += (i > 0 ? L", " : L"") + nearest[i].designation + L' ' + nearest[i].threadClass;
  }
  return text;
}

void YLxThreadDataUtil::Pass(YLxLine& line, XTxThreadInfo& thread) {
  line(L"Thread Designation", thread.designation);
  line(L"Thread Class", thread.threadClass);
  if (line.IsReading()) {
    const auto isMeant = [&](const XTxThreadInfo& entry) {
      return entry.kind == thread.kind && entry.designation == thread.designation &&
             entry.threadClass == thread.threadClass;
    };
    const auto entry = std::ranges::find_if(GetThreadData(), isMeant);
    if (entry != GetThreadData().end()) thread = *entry;
  }
  line.Later(L"Thread Family", thread.family);
  line.Later(L"Thread Size", thread.size);
  line.Later(L"Thread Diameter", thread.diameter);
  line.Later(L"Thread Pitch", thread.pitch);
  line.Later(L"Thread Flags", thread.flags);
}
