/*
 * Lets other modules ask about body and mesh entries without knowing the part's entry classes. The
 * class holds no state, and each answer depends on the entry or object passed in.
 */
#pragma once

#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxBodyEntry.h"
#include "ulo/UloInterfaceOf.h"

class KVxIFxBodyEntry final : public UloStaticInterfaceOf<IFxBodyEntry> {
 public:
  /* Registers under the GUID by which callers look the interface up. */
  KVxIFxBodyEntry() : UloStaticInterfaceOf(HWxGuidForIFxBodyEntry()) {}

  bool IsBodyEntry(const LHxEntry* entry) override;
  uint32_t GetBodyId(const LHxEntry* entry) override;
  bool IsSurfaceBodyEntry(const LHxEntry* entry) override;
  bool HasNoCheckMark(const LHxEntry* entry) override;
  bool IsBodyFolderEntry(const LHxEntry* entry) override;
  bool IsSurfaceBodyFolder(const LHxEntry* entry) override;

  bool IsMeshFeatureEntry(const LHxEntry* entry) override;
  bool IsMeshFolderEntry(const LHxEntry* entry) override;
  int32_t GetMeshFeatureId(const LHxEntry* entry) override;
  bool HasMeshFeatureEntries(const UloRef<UloIDed>& object) override;
};
