#pragma once

#include <vector>

#include "qn/feature/XTxThreadInfo.h"
#include "yl/YLxLine.h"

// The thread table: the metric threads in common use, coarse and fine, each for bolts and for nuts.
class YLxThreadDataUtil {
 public:
  static const std::vector<XTxThreadInfo>& GetThreadData();
  static std::wstring NearestTo(const std::wstring& designation);  // a few of the table
  // An entry on a transcript line. One of the table needs no more than its designation and class:
  //   … | Thread Designation = String "M10x1.5" | Thread Class = String "6g" | …
  static void Pass(YLxLine& line, XTxThreadInfo& thread);
};
