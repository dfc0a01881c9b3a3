#pragma once

#include <vector>

#include "qn/node/QNxFragment.h"
#include "qn/part/QNxComponent.h"
#include "qn/part/QNxOccurrence.h"
#include "wrg/WrgMatrix3d.h"

class QNxPart;
class UFRxInstance;

// A component that a document uses, and the reference to the file that it comes from
class QNxComponentDef : public QNxObject {
  ULO_PERSISTENT(QNxComponentDef, QNxObject, 9)
 public:
  // Finds the component of an open file; installed by the library that knows the documents.
  static inline UloRef<QNxComponent> (*s_pOpenComponentFn)(const UloRef<UFRxInstance>& file) = nullptr;

  QNxComponentDef(const UloRef<QNxComponent>& component, const UloRef<UFRxInstance>& file)
      : component_(component), file_(file) {}

  // Finds the component also when its file was opened later than this document, or again.
  UloRef<QNxComponent> GetComponent() const;
  const UloRef<UFRxInstance>& GetUFRxInstance() const { return file_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxObject>(this);
    a(component_);
    a(file_);
  }

 private:
  QNxComponentDef() = default;

  UloField<UloRef<QNxComponent>> component_;
  UloField<UloRef<UFRxInstance>> file_;
};

// A component at its place in an assembly
class QNxComponentInstance : public QNxNode {
  ULO_PERSISTENT(QNxComponentInstance, QNxNode, 1)
 public:
  QNxComponentInstance(const UloRef<QNxFragment>& fragment, const UloRef<QNxComponentDef>& definition,
                       const WrgMatrix3d& place = {})
      : QNxNode(fragment), definition_(definition), place_(place) {}

  const UloRef<QNxComponentDef>& GetComponentDef() const { return definition_; }
  UloRef<QNxComponent> GetComponent() const;  // null as long as its file is not open
  UloRef<QNxComponent> GetOwner() const { return UloRef<QNxComponent>(GetFragment()->GetContainer()); }
  const WrgMatrix3d& GetPlace() const { return place_; }
  // Whether nothing moves it.
  bool IsGrounded() const { return grounded_; }
  void SetGrounded(bool grounded) { grounded_ = grounded; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxNode>(this);
    a(definition_);
    a.Since(1, place_, WrgMatrix3d());
    a.Since(1, grounded_, false);
  }

 private:
  QNxComponentInstance() = default;

  UloField<UloRef<QNxComponentDef>> definition_;
  UloField<WrgMatrix3d> place_;
  UloField<bool> grounded_;
};

// A part at one of its places in an assembly.
struct QNxPlacedPart {
  QNxOccurrencePath path;  // from the assembly that was asked
  WrgMatrix3d place;
  UloRef<QNxPart> part;
};

class QNxAssembly : public QNxComponent {
  ULO_PERSISTENT(QNxAssembly, QNxComponent, 0)
 public:
  explicit QNxAssembly(std::wstring name) : QNxComponent(std::move(name)) {}

  // Updates all; what parts take over from each other comes first.
  HWxResult UpdateComponent(bool all, QNxComputeContext* context) override;

  std::vector<UloRef<QNxComponentInstance>> GetInstances() const;
  UloRef<QNxComponentInstance> AddInstance(const UloRef<QNxComponentDef>& definition, const WrgMatrix3d& place);
  // Follow a path that begins here to its end; null when it leads nowhere, or to a file that is not open.
  UloRef<QNxComponentInstance> FindInstance(const QNxPassiveOccPath& path) const;
  UloRef<QNxPart> FindPart(const QNxPassiveOccPath& path) const;
  WrgMatrix3d GetPlace(const QNxPassiveOccPath& path) const;  // the place of what is at the end, in this assembly
  bool IsGone(const QNxPassiveOccPath& path) const;           // whether what was there was taken away, not just closed
  // The parts at their places, also those of the assemblies in it, as far as their files are open
  std::vector<QNxPlacedPart> GetParts() const;
  std::vector<UloRef<QNxAssembly>> GetAssemblies() const;  // itself, then the open ones in it, each once
  bool HasCircle() const;                                  // it, or an assembly in it, contains itself

 private:
  QNxAssembly() = default;
  std::vector<UloRef<QNxComponentInstance>> Follow(const QNxPassiveOccPath& path) const;
};

class QNxComponentInstanceIterator {
 public:
  explicit QNxComponentInstanceIterator(const UloRef<QNxAssembly>& assembly) : nodes_(QNxFragment::Of(assembly)) {}
  // The next instance; null at the end.
  UloRef<QNxComponentInstance> Next() {
    while (const UloRef<QNxNode> node = nodes_.Next()) {
      if (UloRef<QNxComponentInstance> instance(node); instance) return instance;
    }
    return {};
  }

 private:
  QNxFragmentIterator nodes_;
};
