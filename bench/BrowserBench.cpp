// The browser of a part with many features beside that of a small one: a feature that changes costs both the same.
#include <benchmark/benchmark.h>

#include <chrono>

#include "NewPart.h"
#include "lh/KVxEntryManager.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/part/QNxPart.h"
#include "ulo/UloTransaction.h"

namespace {
class PartOf {
 public:
  explicit PartOf(int64_t features) {
    const UloRef<QNxPart> part = document_->GetPart();
    const UloRef<QNxTemplate> extrusion = UloTemplateMgr::Get()->GetTemplate(QNxExtrusion::g_guid);
    UloTransaction transaction(L"features");
    while (features-- > 0) {
      features_.push_back(QNx::Make<QNxFeature>(part->GetFragment(), extrusion, -2));
      part->MakeBrowserVisible(features_.back(), nullptr, nullptr, QNxBrowserUtil::eAfter);
    }
    transaction.Commit();
    if (!Entry(features_.front())) std::abort();
  }

  KVxEntryBase* Entry(const UloRef<QNxNode>& feature) const {
    return document_->GetEntryManager()->FindBrowserEntry(feature);
  }
  // One of ten, the same way apart: what differs is only how many others there are.
  void Rename() {
    const UloRef<QNxNode>& feature = features_[++renamed_ % 10 * (features_.size() / 10)];
    UloTransaction transaction(L"rename");
    feature->SetBrowserLabel(L"Renamed " + std::to_wstring(renamed_));
    transaction.Commit();
    if (Entry(feature)->Label() != feature->GetBrowserLabel()) std::abort();
  }

 private:
  NewPart document_;
  std::vector<UloRef<QNxNode>> features_;
  size_t renamed_ = 0;
};

void Rename(benchmark::State& state, int64_t features) {
  PartOf part(features);
  for (auto _ : state) part.Rename();
}

const bool registered = [] {
  benchmark::RegisterBenchmark("Browser/rename in 10,000/ours", Rename, 10000)->Unit(benchmark::kMicrosecond);
  benchmark::RegisterBenchmark("Browser/rename in 10,000/peer", Rename, 10)->Unit(benchmark::kMicrosecond);
  return true;
}();
}  // namespace
