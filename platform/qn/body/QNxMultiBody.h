#pragma once

#include <vector>

#include "qn/body/QNxBody.h"

// Several bodies in an order, each with a node id of its own. The result of a feature has no members: its one shape
// holds what the feature made of them.
class QNxMultiBody : public QNxBody {
  ULO_PERSISTENT(QNxMultiBody, QNxBody, 0)
 public:
  using QNxBody::QNxBody;

  const std::vector<UloRef<UloKernelEntityWrapper>>& GetWrappers() const { return members_; }
  std::vector<uint32_t> GetWrapperNodeIds() const;
  std::vector<ZOxBODY> GetModelerBodies() const override;  // also null ones
  void SetModelerBodies(const std::vector<ZOxBODY>& bodies, bool = true) override;
  uint32_t GetBodyNodeId(const ZOxBODY& body) const;  // 0 for a body that is no member
  ZOxBODY GetModelerBody(uint32_t id) const;
  using QNxBody::GetModelerBody;

  uint32_t Add(const ZOxBODY& body);
  void Add(const ZOxBODY& body, uint32_t id, bool = true);
  bool Replace(uint32_t id, const ZOxBODY& body);  // the member keeps its id
  bool Remove(uint32_t id, bool release);
  bool Remove(const ZOxBODY& body, bool release) { return Remove(GetBodyNodeId(body), release); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxBody>(this);
    a(members_);
  }

 protected:
  QNxMultiBody() = default;
  void OnDelete() override;

 private:
  using Members = std::vector<UloRef<UloKernelEntityWrapper>>;
  Members::const_iterator Find(uint32_t id) const;

  UloField<Members> members_;
};

class QNxTSplineBody : public QNxBody {
  ULO_PERSISTENT(QNxTSplineBody, QNxBody, 0)
 public:
  using QNxBody::QNxBody;

 protected:
  QNxTSplineBody() = default;
};

// The body from which a T-spline was made
class QNxTSplineInputBody : public QNxBody {
  ULO_PERSISTENT(QNxTSplineInputBody, QNxBody, 0)
 public:
  using QNxBody::QNxBody;

 protected:
  QNxTSplineInputBody() = default;
};
