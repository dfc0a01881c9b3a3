#pragma once

#include <cstdint>

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class LHxEntry;

// Answers about the browser entries of bodies and meshes. Any other entry, or null, is nothing of what is asked for.
class IFxBodyEntry : public IFxStaticInterface {
 public:
  static constexpr int32_t kNoMesh = -1;

  virtual bool IsBodyEntry(const LHxEntry* entry) = 0;
  virtual uint32_t GetBodyId(const LHxEntry* entry) = 0;  // node id of the body; 0 for none
  virtual bool IsSurfaceBodyEntry(const LHxEntry* entry) = 0;
  virtual bool HasNoCheckMark(const LHxEntry* entry) = 0;
  virtual bool IsBodyFolderEntry(const LHxEntry* entry) = 0;
  virtual bool IsSurfaceBodyFolder(const LHxEntry* entry) = 0;

  virtual bool IsMeshFeatureEntry(const LHxEntry* entry) = 0;
  virtual bool IsMeshFolderEntry(const LHxEntry* entry) = 0;
  virtual int32_t GetMeshFeatureId(const LHxEntry* entry) = 0;            // node id of the mesh, or kNoMesh
  virtual bool HasMeshFeatureEntries(const UloRef<UloIDed>& object) = 0;  // in the browser of the object's document
};
