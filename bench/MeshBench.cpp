// A mesh of a million triangles becomes a feature with a body for each piece in less than two seconds.
#include <benchmark/benchmark.h>

#include <cmath>

#include "NewPart.h"
#include "Request/Mesh/MeshFeatureReq.h"
#include "qn/part/QNxPart.h"

namespace {
constexpr uint32_t kTriangles = 1000000;

// Square sheets side by side, of two triangles a cell.
MeshArrays Sheets(uint32_t count) {
  // Rounds down, so the total is a little under a million: one sheet has 707 by 707 cells and
  // 999,698 triangles, 100 sheets have 70 by 70 each and 980,000.
  const auto cells = static_cast<uint32_t>(std::sqrt(kTriangles / 2 / count));
  MeshArrays mesh;
  for (uint32_t sheet = 0; sheet < count; ++sheet) {
    // Each sheet has vertices of its own and shares none, which keeps the sheets separate pieces.
    const auto first = static_cast<uint32_t>(mesh.vertices.size());
    for (uint32_t y = 0; y <= cells; ++y) {
      for (uint32_t x = 0; x <= cells; ++x) {
        mesh.vertices.push_back({static_cast<float>(x), static_cast<float>(y), static_cast<float>(sheet)});
      }
    }
    for (uint32_t y = 0; y < cells; ++y) {
      for (uint32_t x = 0; x < cells; ++x) {
        // a and b are the lower and upper left corners of a cell. Both triangles run
        // counterclockwise seen from +Z, in keeping with the normals.
        const uint32_t a = first + y * (cells + 1) + x, b = a + cells + 1;
        for (const uint32_t corner : {a, a + 1, b + 1, a, b + 1, b}) mesh.indices.push_back(corner);
      }
    }
  }
  mesh.normals.assign(mesh.vertices.size(), {0, 0, 1});
  return mesh;
}

void MakeMeshFeature(benchmark::State& state) {
  const MeshArrays mesh = Sheets(static_cast<uint32_t>(state.range(0)));
  for (auto _ : state) {
    // The document and the mesh group are made off the clock, and the inner block closes the
    // document before it resumes. Only the request for the feature is measured.
    state.PauseTiming();
    {
      NewPart document;
      const UloRef<QNxPart> part = document->GetPart();
      SmartPtr<RQxMeshGroupCreateRequest> group = new RQxMeshGroupCreateRequest(part, L"Scan");
      if (!document->ProcessChangeRequest(group).IsOk()) std::abort();
      state.ResumeTiming();
      const HWxResult made = document->ProcessChangeRequest(new RQxMeshFeatureCreateRequest(
          part, L"Scan", group->GetMeshGroup(), group->GetMeshGroupNode(), mesh.vertices, mesh.indices, mesh.normals,
          {}, {}, {}, {}, {}, {}, {}, false, static_cast<uint32_t>(mesh.CountFacets()), mesh.normalBinding,
          mesh.colorBinding));
      state.PauseTiming();
      if (!made.IsOk()) std::abort();
    }
    state.ResumeTiming();
  }
  // Counts the triangles really made, not kTriangles.
  state.SetItemsProcessed(state.iterations() * static_cast<int64_t>(mesh.CountFacets()));
}
BENCHMARK(MakeMeshFeature)->Arg(1)->Arg(100)->Arg(10000)->Unit(benchmark::kMillisecond);
}  // namespace
