#pragma once

#include "Main/EditModes/KVxRollbackEditCtx.h"

// Editing an imported base feature, or a freeform feature, in place
class KVxSolidEditCtx final : public KVxRollbackEditCtx {
 public:
  explicit KVxSolidEditCtx(GZxSceneDoc* document) : KVxRollbackEditCtx(document, KVxSVxClientContext::E_SolidEdit) {}

  bool Attach(const UloRef<QNxFeature>& feature);

  // Commands with a mode of their own edit a feature by this context. The client is told nothing.
  void SetBaseSurfEdit(bool on, const UloRef<QNxFeature>& feature);
  void SetVornhalEdit(bool on, const UloRef<QNxFeature>& feature);
  bool IsBaseSurfEdit() const { return baseSurfaceEdit_; }
  bool IsVornhalEdit() const { return freeformEdit_; }

  UloRef<QNxFeature> GetFeature() const override;
  UloRef<QNxBaseSolidCollector> GetBaseSolidCollector() const override;
  ZOxBODY GetDCBody() const override;  // of a base feature the body that it makes

 private:
  UloField<bool> baseSurfaceEdit_;
  UloField<bool> freeformEdit_;
};
