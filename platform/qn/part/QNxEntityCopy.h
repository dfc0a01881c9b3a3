#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "hwx/HWxResult.h"
#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxOccurrence.h"
#include "zo/body/Entity.h"
#include "zo/names/Names.h"

class QNxAssembly;
class QNxBody;
class QNxFeature;
class QNxPart;
class WrgMatrix3d;
class ZOxBODY;
class ZOxENTITY;

// Brings bodies and faces of one part into another one.
struct QNxBodyCopy {
  // Give a copy the colours that the body shows, and its document their styles; installed by the library that knows
  // them.
  static inline void (*s_pCopyColorsFn)(const ZOxENTITY& body, const ZOxENTITY& copy) = nullptr;
  static inline uint64_t (*s_pLookFn)(const UloRef<QNxBody>& body) = nullptr;  // tells its shape and those colours
  static inline void (*s_pCopyStylesFn)(const zox::Topology& copy, const UloRefBase& from,
                                        const UloRefBase& to) = nullptr;

  // Takes these faces, or all when none are given, to their new place. Of a face that was split all pieces are taken.
  static HWxResult Take(const ZOxBODY& body, const std::vector<zox::EntityName>& faces, const WrgMatrix3d& place,
                        zox::TopologyPtr& taken);
};

// Keeps, on a base feature that follows bodies of other parts, the state of each source when it was taken over, so that
// an undo of the part makes the feature due again.
class QNxAssociativeFeatureAttr : public QNxAttribute {
  ULO_PERSISTENT(QNxAssociativeFeatureAttr, QNxAttribute, 2)
 public:
  explicit QNxAssociativeFeatureAttr(const UloRef<QNxObject>& feature) : QNxAttribute(feature) {}
  uint64_t GetState(uint32_t member) const;  // 0 for one that waits for its first copy
  void SetState(uint32_t member, uint64_t state);
  // Faces of a source that took the place of another have the names of those that they stand for.
  const zox::NewNames& GetExchanged() const { return exchanged_; }
  void SetExchanged(zox::NewNames names) { exchanged_ = std::move(names); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxAttribute>(this);
    a.Dropped(0, 0, uint64_t{0});  // one state for all sources
    a.Since(1, states_, std::map<uint32_t, uint64_t>());
    a.Since(2, exchanged_, zox::NewNames());
  }

 private:
  QNxAssociativeFeatureAttr() = default;

  UloField<std::map<uint32_t, uint64_t>> states_;
  UloField<zox::NewNames> exchanged_;
};

// The link between such a feature and its sources. It lives in the assembly that holds them all, which follows it with
// each update; parts are found by their places in there, so they may have been closed and opened since. A feature with
// sources in several assemblies has a link in each.
class QNxEntityCopyFeature : public QNxNode {
  ULO_PERSISTENT(QNxEntityCopyFeature, QNxNode, 2)
 public:
  struct FirstSource {    // as the first revision stored it
    uint32_t member = 0;  // id of the body in the feature; 0 when it has just one
    QNxPassiveOccPath path;
    uint32_t body = 0;
    std::vector<uint64_t> faces;  // empty: the whole body

    bool operator==(const FirstSource&) const = default;
    template <class Visit>
    void Members(Visit visit) {
      visit(member);
      visit(path);
      visit(body);
      visit(faces);
    }
  };
  struct Source : FirstSource {
    bool isPiece = false;  // of a composite: all that hangs together with the faces, also what is new

    bool operator==(const Source&) const = default;
    template <class Visit>
    void Members(Visit visit) {
      FirstSource::Members(visit);
      visit(isPiece);
    }
  };

  QNxEntityCopyFeature(const UloRef<QNxFragment>& fragment, QNxPassiveOccPath target, uint32_t feature)
      : QNxNode(fragment), target_(std::move(target)), feature_(feature) {
    MarkEdited(false);  // no step of the assembly computes it: one would stand in the way of an undo in the part
  }

  // Finds the link of a feature of the part at a place in the assembly; null when it has none.
  static UloRef<QNxEntityCopyFeature> Find(const UloRef<QNxAssembly>& assembly, const QNxPassiveOccPath& target,
                                           const UloRef<QNxFeature>& feature);
  static std::vector<UloRef<QNxEntityCopyFeature>> AllOf(const UloRef<QNxAssembly>& assembly);

  const std::vector<Source>& GetSources() const { return sources_; }
  void SetSources(std::vector<Source> sources);
  const QNxPassiveOccPath& GetTargetPath() const { return target_; }
  UloRef<QNxFeature> GetTarget() const;  // null while its part is closed, or when it was deleted

  // Makes the sources that have changed or moved the input of the feature. False when none has; those that are closed
  // wait.
  bool TakeOver();
  bool Follow();  // updates the part of the feature, too

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxNode>(this);
    a(target_);
    a(feature_);
    if (a.Revision() == 0) FirstSources(a);
    else a(sources_);
    a.Since(2, noted_, uint64_t{0});
  }

 private:
  QNxEntityCopyFeature() = default;
  void FirstSources(UloStream& stream);
  void FirstSources(UloBaseStream& stream);
  UloRef<QNxAssembly> GetAssembly() const;
  bool AreLost(const QNxPassiveOccPath& path, uint32_t node) const;
  UloRef<QNxBody> BodyOf(const Source& source) const;           // null when it is gone
  std::optional<uint64_t> StateOf(const Source& source) const;  // nothing while its part is closed
  ZOxBODY Copy(const Source& source, const UloRef<QNxBody>& input, const zox::NewNames& exchanged) const;
  bool LacksFace(const Source& source) const;

  UloField<QNxPassiveOccPath> target_;
  UloField<uint32_t> feature_;
  UloField<std::vector<Source>> sources_;
  UloField<uint64_t> noted_;  // of the ids
};

// Brings all links of an assembly, and of those in it, up to date. Links that would never come to rest, for each feeds
// the other, keep what they had and are sick.
HWxResult QNxFollowLinks(const UloRef<QNxAssembly>& assembly);
