#pragma once

#include <cstdint>
#include <vector>

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class KVxRootDANode;
class QNxBody;
class QNxOccurrencePath;
class ZOxBODY;
class ZOxFACE;

// Services for the command that makes simple bodies of an assembly. It holds the node; null changes nothing.
class IFxShrinkWrapUtil : public IFxStaticInterface {
 public:
  // Kinds of features, as sums. Those of the second list are measured.
  enum EKind : uint32_t { kRounds = 1, kChamfers = 2, kHoles = 64, kCutLoops = 512 };
  enum EMeasured : uint32_t { kOneRound = 1, kOneChamfer = 2, kOneHole = 4, kOneCutLoop = 8 };

  // Keeps: the node gets the bodies as they would become. Else the part takes them over, and nothing stays bound.
  virtual bool Bind(KVxRootDANode* node, bool keep) = 0;
  // Ends the preview and empties what is selected.
  virtual void Reset(bool keepBinding) = 0;
  // Into the part. True also after a failure, of which the user is told.
  virtual bool Compute(KVxRootDANode* node) = 0;
  // Finds, counts and selects the features that would go.
  virtual bool Rebind(KVxRootDANode* node) = 0;
  // Adds the faces of features that would go: of all in the body, or of that of one face.
  virtual bool IsRecognizedFeatureFace(KVxRootDANode* node, const ZOxBODY& body, std::vector<ZOxFACE>& faces,
                                       const ZOxFACE& seedFace) = 0;
  // Faces of one feature that the user wants to keep at these places of the part, or no longer.
  virtual void CollectFeatureFaces(KVxRootDANode* node, const std::vector<ZOxFACE>& faces, const UloRef<QNxBody>& body,
                                   const std::vector<QNxOccurrencePath>& paths, bool preserve) = 0;
  virtual void SetNode(KVxRootDANode* node) = 0;
  // Forgets what was found.
  virtual void FreeRecognizers() = 0;
  // Drops picks that would be kept on what is left out as a whole.
  virtual void SyncPreserveSelections(KVxRootDANode* node) = 0;
  // The size that a limit would need for the feature of a face: a radius, a distance, the diameter of a hole, or the
  // volume of the box round any other cut.
  virtual bool RecognizeFromSeedFace(const ZOxBODY& body, const ZOxFACE& seedFace, uint32_t kinds, bool includeHoles,
                                     double& size) = 0;
  virtual bool GetUserRename() = 0;
  virtual void SetUserRename(bool renaming) = 0;
  virtual uint32_t GetFeatureCount(uint32_t kinds) = 0;  // holes come first, then rounds, chamfers and other cuts
  virtual void ClearSelectionSets(KVxRootDANode* node, bool detect, bool preserve) = 0;
};
