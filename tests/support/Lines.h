#pragma once

#include <string>
#include <vector>

#include "hwx/HWxResult.h"

class KVxPartDoc;

// Runs lines of a transcript on a part, written without their head:
//   ASSERT_OK(Replay(part, {L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 0 |; 10", L"NFxProfileCreateReq |;
//   11"}));
// The number at the end is the counter before the request: what it makes are the objects 11.1, 11.2 and so on, which
// later lines of the same call can name.
HWxResult Replay(KVxPartDoc* document, std::vector<std::wstring> lines);
// Goes on from there.
HWxResult ReplayNext(const std::wstring& line);
