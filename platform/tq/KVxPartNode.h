#pragma once

#include <vector>

#include "tq/TQxToleranceList.h"
#include "tq/YLxComponentNode.h"

class EVxInstanceNode;
class KVxBodyNode;
class QNxBody;
class QNxPart;
class YLxCOGNode;
class ZOxBODY;
class ZOxENTITY;

// Node of a part: the folded part and each flat pattern have one. Carries the appearance of the part.
class KVxPartNode : public YLxComponentNode {
  ULO_PERSISTENT(KVxPartNode, YLxComponentNode, 0)

 public:
  explicit KVxPartNode(const UloRef<QNxPart>& part);

  UloRefBase SceneObject() const override { return GetLogicalComponent(); }
  UloRef<QNxPart> GetPart() const;
  // Binds a node that has no component yet.
  void OnInitialize(const UloRef<QNxPart>& part);

  std::vector<UloRef<KVxBodyNode>> GetBodyNodes() const;
  void GetSolidBodyNodes(std::vector<UloRef<KVxBodyNode>>& nodes) const;
  // The node of the body with the id, or of the one that has a member of this id.
  UloRef<KVxBodyNode> GetBodyNode(uint32_t id, bool = false) const;
  // The node of the body that owns the entity, also when that was taken before the part was rolled back.
  UloRef<KVxBodyNode> GetBodyNode(const ZOxENTITY& entity, bool = false) const;
  std::vector<ZOxBODY> GetModelerBodies() const;
  std::vector<ZOxBODY> GetSolidModelerBodies() const;

  UloRef<EVxInstanceNode> GetOYInstanceNode() const;
  UloRef<YLxCOGNode> GetCOGNode() const;

  // Face colours go to the faces of the base feature that they come from.
  bool ColorsBaseFeatureFaces() const { return colorsBaseFeatureFaces_; }
  void SetColorsBaseFeatureFaces(bool colors) { colorsBaseFeatureFaces_ = colors; }

  // The tolerances that the graphics are asked for before the document is saved
  const TQxToleranceList& GetMustBeSavedTolerances() const { return savedTolerances_; }
  void SetMustBeSavedTolerances(const TQxToleranceList& tolerances) { savedTolerances_ = tolerances; }
  void ReFacetBeforeSaving() { Invalidate(true, 6); }
  void PrepareForProgramaticSave() { Invalidate(true, 6); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<YLxComponentNode>(this);
    a(colorsBaseFeatureFaces_);
  }

 private:
  KVxPartNode() = default;

  UloField<bool> colorsBaseFeatureFaces_;
  UloField<TQxToleranceList> savedTolerances_;  // not stored
};
