// Replay of transcripts of growing length on a part: the time per line must not grow with the part.
#include <benchmark/benchmark.h>

#include "Main/Document/KVxPartDoc.h"
#include "Main/KVxApplet.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "qn/part/QNxPart.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {
KVxPartDoc* NewPart() {
  GZxDocManager* documents = SVxUtil::GetDocManager();
  static const bool attached = documents->AttachApplet(KVxAppletInterface());
  return attached ? dynamic_cast<KVxPartDoc*>(documents->NewDocument(documents->Templates().front().get())) : nullptr;
}
void Close(KVxPartDoc* document) {
  document->SetQuiet(true);
  SVxUtil::GetDocManager()->CloseDocument(document);
}

// Each line adds a body of its own to the part.
std::vector<std::wstring> RecordedLines(int count) {
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  KVxPartDoc* document = NewPart();
  transcript.StartRecording();
  const HWxResult made =
      document->ProcessChangeRequest(RQxBaseCreateRequest::Block(UloRef<QNxPart>(document->GetPart()), 1, 2, 3));
  transcript.StopRecording();
  std::vector<std::wstring> lines;
  if (made.IsOk()) lines.assign(static_cast<size_t>(count), transcript.RecordedLines().back());
  Close(document);
  return lines;
}

void ReplayLines(benchmark::State& state) {
  const std::vector<std::wstring> lines = RecordedLines(static_cast<int>(state.range(0)));
  for (auto _ : state) {
    state.PauseTiming();
    KVxPartDoc* document = NewPart();
    state.ResumeTiming();
    if (lines.empty() || !SVxUtil::GetTranscriptMgr()->ReplayLines(lines, document).IsOk()) {
      state.SkipWithError("the transcript was not replayed");
    }
    state.PauseTiming();
    Close(document);
    state.ResumeTiming();
  }
  state.counters["per line"] = benchmark::Counter(
      static_cast<double>(state.range(0)), benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}
// Once each: a repeated run finds its memory at hand, which would favour the short ones.
BENCHMARK(ReplayLines)
    ->Name("Replay/lines")
    ->Arg(100)
    ->Arg(1000)
    ->Arg(10000)
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);
}  // namespace
