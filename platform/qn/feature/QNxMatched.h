#pragma once

#include <vector>

#include "qn/feature/QNxState.h"
#include "zo/handles/ZOxENTITY.h"

class QNxBody;
class QNxBrepId;

// Stands for an entity of a body as a state of a feature: it depends on the identity record that has the name, and
// finds the entity in the body as that is at the present step.
class QNxMatchedEntity : public QNxState {
  ULO_PERSISTENT(QNxMatchedEntity, QNxState, 0)
 public:
  UloRef<QNxBrepId> GetId() const;  // null before there is one
  UloRef<QNxBody> GetInputBody() const;
  ZOxENTITY GetEntity() const;
  bool IsNull() const override { return GetEntity().IsNull(); }
  void PassValue(const UloRef<QNxMatchedEntity>& target, int) const;  // hands the name over
  // Finds all entities of the name in another shape of the body: the pieces when it was split there.
  std::vector<ZOxENTITY> FindIn(const ZOxBODY& body) const;

 protected:
  QNxMatchedEntity() = default;
  explicit QNxMatchedEntity(const UloRef<QNxFragment>& fragment) : QNxState(fragment) {}
};

class QNxFace : public QNxMatchedEntity {
  ULO_PERSISTENT(QNxFace, QNxMatchedEntity, 0)
 public:
  using QNxMatchedEntity::QNxMatchedEntity;
  ZOxFACE GetFace() const { return ZOxFACE(GetEntity()); }
  void GetFaceForPreview(const ZOxBODY& body, std::vector<ZOxFACE>& faces) const;

 protected:
  QNxFace() = default;
};

class QNxEdge : public QNxMatchedEntity {
  ULO_PERSISTENT(QNxEdge, QNxMatchedEntity, 0)
 public:
  using QNxMatchedEntity::QNxMatchedEntity;
  ZOxEDGE GetEdge() const { return ZOxEDGE(GetEntity()); }
  void GetEdgeForPreview(const ZOxBODY& body, std::vector<ZOxEDGE>& edges) const;
  void SetBrowserEntry(int entry) { entry_ = entry; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxMatchedEntity>(this);
    a(entry_);
  }

 protected:
  QNxEdge() = default;

 private:
  UloField<int> entry_;
};

#define QNX_MATCHED(Class, BaseClass)                                            \
  class Class : public BaseClass {                                               \
    ULO_PERSISTENT(Class, BaseClass, 0)                                          \
   public:                                                                       \
    explicit Class(const UloRef<QNxFragment>& fragment) : BaseClass(fragment) {} \
                                                                                 \
   protected:                                                                    \
    Class() = default;                                                           \
  };
QNX_MATCHED(QNxMatchedFace, QNxFace)
QNX_MATCHED(QNxImmediateFace, QNxFace)
QNX_MATCHED(QNxMatchedEdge, QNxEdge)
#undef QNX_MATCHED

class QNxMatchedVertex : public QNxMatchedEntity {
  ULO_PERSISTENT(QNxMatchedVertex, QNxMatchedEntity, 0)
 public:
  explicit QNxMatchedVertex(const UloRef<QNxFragment>& fragment) : QNxMatchedEntity(fragment) {}

 protected:
  QNxMatchedVertex() = default;
};

// Stands for the loops round a face.
class QNxMatchedLoop : public QNxMatchedEntity {
  ULO_PERSISTENT(QNxMatchedLoop, QNxMatchedEntity, 0)
 public:
  explicit QNxMatchedLoop(const UloRef<QNxFragment>& fragment) : QNxMatchedEntity(fragment) {}
  std::vector<ZOxLOOP> GetLoops() const;
  void SetBrowserEntry(int entry) { entry_ = entry; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxMatchedEntity>(this);
    a(entry_);
  }

 protected:
  QNxMatchedLoop() = default;

 private:
  UloField<int> entry_;
};

// Stands for one or several whole bodies.
class QNxMatchedBody : public QNxState {
  ULO_PERSISTENT(QNxMatchedBody, QNxState, 0)
 public:
  explicit QNxMatchedBody(const UloRef<QNxFragment>& fragment) : QNxState(fragment) {}

  void SetBody(const UloRef<QNxBody>& body);
  void SetBodies(std::vector<UloRef<QNxBody>> bodies);  // without null ones
  UloRef<QNxBody> GetBody() const;                      // the first
  std::vector<UloRef<QNxBody>> GetBodies() const;       // without those that are gone
  UloRef<QNxBody> GetInputBody() const;                 // the body that the identity record names
  bool IsNull() const override { return GetBodies().empty(); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxState>(this);
    a(bodies_);
  }

 protected:
  QNxMatchedBody() = default;

 private:
  UloField<std::vector<UloRef<QNxBody>>> bodies_;
};
