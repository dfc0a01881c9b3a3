#pragma once

#include <string>

#include "qn/sketch/QNxConstraint.h"
#include "zo/names/Bearings.h"

class QNxBody;
class QNxFeature;
class QNxOccurrence;
class ZOxBODY;
class ZOxENTITY;

// The identity record of an entity: keeps its name for a user, and drives the state that stands for it. The name is
// looked up in the body as it was after the feature before the user. The record of a face, edge or vertex depends on
// the feature that made the entity, so that deleting that one is felt; it never depends on the body.
class QNxBrepId : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxBrepId, QNxDirectedConstraint, 4)
 public:
  UloRef<QNxBody> GetBody() const { return body_; }
  ZOxBODY GetModelerBody() const;
  zox::EntityName GetName() const { return name_; }  // 0: the whole body
  zox::EntityKind GetKind() const { return kind_; }
  const zox::Bearings& GetBearings() const { return bearings_; }
  ZOxENTITY GetEntity() const;  // of a parted face the first piece; null when the body has it no more
  // Handles of the entity, or of the pieces that it is in, as the body had it last; also while the body lacks it or is
  // used up.
  std::vector<ZOxENTITY> GetNamed() const;
  // The names that it has in a shape of the body; several when a face was parted
  virtual std::vector<zox::EntityName> FindIn(const zox::Topology& shape) const;
  virtual zox::EntityKind GetFoundKind() const { return kind_; }
  // Has the record stand for another entity from now on, perhaps of another body.
  virtual void Rename(zox::EntityName name, const UloRef<QNxBody>& body);
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(body_);
    a(name_);
    a(kind_);
    a(previous_);
    a(member_);
    a(namingVersion_);
    if (a.Revision() == 3) {
      TakeFirst(a);
    } else {
      a.Since(4, bearings_, zox::Bearings());
    }
  }

 protected:
  QNxBrepId() = default;
  QNxBrepId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body, const ZOxENTITY& entity,
            const UloRef<QNxNode>& output, uint32_t previous, int namingVersion, uint32_t member);

 private:
  void TakeBearings(const ZOxENTITY& entity);
  void TakeFirst(UloStream& stream);  // bearings of revision 3
  void TakeFirst(UloBaseStream& stream);

  UloField<UloRef<QNxBody>> body_;
  UloField<zox::EntityName> name_;
  UloField<zox::EntityKind> kind_;
  UloField<uint32_t> previous_;
  UloField<uint32_t> member_;
  UloField<int> namingVersion_;
  UloField<zox::Bearings> bearings_;
};

// Identity records of one kind. Arguments: fragment, body, entity, matched state, false or the node id of the previous
// feature, occurrence, naming version, and the node id of the member body if there are several.
#define QNX_ENTITY_ID(Class, revision)                                                                        \
  class Class : public QNxBrepId {                                                                            \
    ULO_PERSISTENT(Class, QNxBrepId, revision)                                                                \
   public:                                                                                                    \
    Class(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body, const ZOxENTITY& entity,          \
          const UloRef<QNxNode>& matched, uint32_t previous, const UloRef<QNxOccurrence>&, int namingVersion, \
          uint32_t member = 0)                                                                                \
        : QNxBrepId(fragment, body, entity, matched, previous, namingVersion, member) {}                      \
                                                                                                              \
   protected:                                                                                                 \
    Class() = default;                                                                                        \
  };
QNX_ENTITY_ID(QNxFaceId, 1)
QNX_ENTITY_ID(QNxEdgeId, 1)
QNX_ENTITY_ID(QNxVertexId, 1)
#undef QNX_ENTITY_ID

// The identity record of a loop. The border of a face is known by the face, for its edges may change; holes have the
// names of their edges, as had all loops in the first revision.
class QNxLoopId : public QNxBrepId {
  ULO_PERSISTENT(QNxLoopId, QNxBrepId, 1)
 public:
  QNxLoopId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body, const ZOxENTITY& loop,
            const UloRef<QNxNode>& matched, uint32_t previous, const UloRef<QNxOccurrence>&, int namingVersion,
            uint32_t member = 0);
  std::vector<zox::EntityName> FindIn(const zox::Topology& shape) const override;
  zox::EntityKind GetFoundKind() const override { return zox::EntityKind::Loop; }

 protected:
  QNxLoopId() = default;
};

class QNxBoundedFaceId : public QNxBrepId {
  ULO_PERSISTENT(QNxBoundedFaceId, QNxBrepId, 1)
 public:
  QNxBoundedFaceId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body, const ZOxENTITY& face,
                   const UloRef<QNxNode>& matched, uint32_t previous, const UloRef<QNxOccurrence>&, int namingVersion,
                   bool = true, uint32_t member = 0)
      : QNxBrepId(fragment, body, face, matched, previous, namingVersion, member) {}

 protected:
  QNxBoundedFaceId() = default;
};

// The identity record of a whole body, as the feature finds it.
class QNxKVBodyId : public QNxBrepId {
  ULO_PERSISTENT(QNxKVBodyId, QNxBrepId, 0)
 public:
  QNxKVBodyId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body, const UloRef<QNxNode>& matched,
              const UloRef<QNxFeature>& feature);

 protected:
  QNxKVBodyId() = default;
};

class QNxPMBodyId : public QNxKVBodyId {
  ULO_PERSISTENT(QNxPMBodyId, QNxKVBodyId, 0)
 public:
  using QNxKVBodyId::QNxKVBodyId;

 protected:
  QNxPMBodyId() = default;
};
