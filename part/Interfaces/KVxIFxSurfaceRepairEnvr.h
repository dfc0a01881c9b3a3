/*
 * Gives other modules access to the surface repair context of a part document and lets them mark
 * analysis data as invalid or renew it for given bodies.
 */
#pragma once

#include "Interfaces/KVxIFxDocumentQueries.h"
#include "others/ifx/IFxSurfaceRepairEnvr.h"

class KVxIFxSurfaceRepairEnvr final : public KVxDocumentQuery<IFxSurfaceRepairEnvr> {
 public:
  explicit KVxIFxSurfaceRepairEnvr(KVxPartDoc* document)
      : KVxDocumentQuery(HWxGuidForIFxSurfaceRepairEnvr(), document) {}

  YLxCommandCtx* GetSurfaceRepairCtx(bool create) override;
  bool IsActive() override;
  void InvalidAnalystData(const UloRef<QNxFeature>& feature, const Bodies& bodies) override;
  void UpdateAnalystData(const UloRef<QNxFeature>& feature, const Bodies& bodies, bool flag) override;
  bool IsBodyReusable(const UloRef<QNxPart>& part) override;

 private:
  // Looked up anew for each request, and null while no repair is active.
  UloRef<UloIDed> Analyst();  // of what is repaired now
};
