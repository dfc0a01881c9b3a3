#pragma once

#include <vector>

#include "qn/browser/QNxBrowserUtil.h"
#include "qn/part/QNxComponent.h"

class QNxBody;
class QNxDeselTable;
class QNxFeature;
class QNxSketch;
class QNxStopNode;
class UloSegment;
class ZOxBODY;
class ZOxENTITY;

// A part: features in an order, and the bodies that they make.
class QNxPart : public QNxComponent {
  ULO_PERSISTENT(QNxPart, QNxComponent, 6)
 public:
  static constexpr uint32_t kStopNodeId = 1, kStoredSolidId = 2;  // stored data count on them

  QNxPart(std::wstring name, UloSegment* brepSegment, const ZOxBODY& body, bool, bool);

  std::vector<UloRef<QNxFeature>> GetAllFeatures() const;  // in browser order, with nested and truncated ones
  void GetAllSketches(std::vector<UloRef<QNxSketch>>& sketches, bool = false, bool = true, bool = true) const;

  // The bodies in the order of their making; the modeler's bodies at the present step, without empty ones
  std::vector<UloRef<QNxBody>> GetBodies() const;
  std::vector<UloRef<QNxBody>> GetSolidBodies() const;
  UloRef<QNxBody> GetStoredSolidBody() const;
  void GetModelerBodies(std::vector<ZOxBODY>& bodies) const;
  void GetSolidModelerBodies(std::vector<ZOxBODY>& bodies) const;
  ZOxBODY GetModelerBody() const;                          // the first
  UloRef<QNxBody> GetBody(const ZOxENTITY& entity) const;  // the one that the entity belongs to
  UloRef<QNxBody> GetBody(uint32_t id) const;
  UloSegment* GetBrepSegment() const;  // where the modeler's bodies are

  UloRef<QNxBrowserInfoAttribute> MakeBrowserVisible(const UloRef<QNxNode>& node, const UloRef<QNxNode>& parent,
                                                     const UloRef<QNxNode>& anchor,
                                                     QNxBrowserUtil::EInsertionLocationType location);
  UloRef<QNxStopNode> GetStopNode() const;
  UloRef<QNxDeselTable> GetFamilyTable() const;  // the table of the members that the part stands for; null without one
  bool IsTruncated(const UloRef<QNxNode>& node) const;  // stands below the stop node: not computed

  // Has the bodies answer as they were before or after the node, until the next update. Nothing is computed.
  HWxResult Rollback(const UloRef<QNxNode>& node, bool before);
  void EndRollback() { GetFragment()->Roll(nullptr, false); }
  // Has updates stop after the node, until null is set.
  void SetRollPoint(const UloRef<QNxNode>& node) { rollPoint_ = node; }
  UloRef<QNxNode> GetRollPoint() const override { return rollPoint_; }

  void SetDensity(double density, bool = false) { density_ = density; }
  double GetDensity() const { return density_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxComponent>(this);
    a(bodies_);
    a(rollPoint_);
    a(density_);
  }

 protected:
  QNxPart() = default;

 private:
  UloField<UloRef<UloIDed>> bodies_;  // the container of the modeler's bodies, or another object of its segment
  UloField<UloRef<QNxNode>> rollPoint_;
  UloField<double> density_ = 1.0;
};
