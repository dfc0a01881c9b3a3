/*
 * Answers questions about the browser entries of a part document: their type, whether they are
 * shared, visible or under a feature, and which objects can be derived. Gathering derivable
 * objects takes two passes that fill the same result: a visitor walks the browser tree for
 * sketches and work features, then the bodies are taken from the part itself. The visitor calls
 * back into the utility for the state of each sketch, so both go by the same rule.
 */
#include "Interfaces/KVxIFxBrowserUtil.h"

#include <algorithm>

#include "Main/Document/KVxBrowserSearch.h"
#include "Main/Document/KVxPartDoc.h"
#include "browser/KVxEntryClasses.h"
#include "lh/LHxVisitor.h"
#include "lh/YLxReferenceEntryBase.h"
#include "others/dy/DYxIFxFlatPattern.h"
#include "qn/body/IFxBodyManagerUtil.h"
#include "qn/body/QNxMultiBody.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxPart.h"

namespace {

using Util = IFxBrowserUtil;

// A derived class stands before its base.
constexpr struct {
  // A function instead of the meta object itself, so that the table can be constexpr and the meta
  // type is fetched at lookup.
  const UloMetaType* (*entryClass)();
  Util::EntryType type;
} types[] = {
    {&KVxPatternEntry::Meta, Util::E_Pattern},
    {&KVxFeatureEntry::Meta, Util::E_Feature},
    {&KVxSketchEntry::Meta, Util::E_Sketch},
    {&KVxSketch3dEntry::Meta, Util::E_Sketch3d},
    {&KVxSketchRigidSetDefEntry::Meta, Util::E_SketchBlock},
    {&KVxSketchRigidSetInstEntry::Meta, Util::E_SketchBlockInstance},
    {&YLxAtomicInterfaceDefEntry::Meta, Util::E_AtomicInterface},
    {&KVxCGEntry::Meta, Util::E_WorkFeature},
    {&KVxUCSEntry::Meta, Util::E_CoordinateSystem},
    {&KVxPartEntry::Meta, Util::E_Part},
    {&KVxIFOCollectorEntry::Meta, Util::E_ImportedFile},
    {&ErrorEntry::Meta, Util::E_ErrorGroup},
    {&ErrorRecordEntry::Meta, Util::E_Error},
    {&KVxBodyEntry::Meta, Util::E_Body},
    {&KVxFolderEntry::Meta, Util::E_Folder},
    {&KVxBodyFolderEntry::Meta, Util::E_BodyFolder},
    {&KVxPatternOccuranceEntry::Meta, Util::E_Occurrence},
    {&KVxMeshFolderEntry::Meta, Util::E_MeshFolder},
    {&KVxMeshFeatureEntry::Meta, Util::E_Mesh},
    {&KVxViewRepEntry::Meta, Util::E_DesignView},
    {&KVx3daEntry::Meta, Util::E_Annotation},
    {&KVx3daFolderEntry::Meta, Util::E_AnnotationFolder},
};

// Fills the state if the entry is of one of the given classes. Otherwise it returns false and
// leaves the state untouched, so callers must not read it then. The shared bit is a parameter
// because sketch and feature entries each define their own.
template <class... Entries>
bool StateOf(const UloRef<KVxEntryBase>& entry, uint32_t sharedBit, Util::EntryState& state) {
  if (!(UloRef<Entries>(entry) || ...)) return false;
  state.shared = entry->StateFlagIsSet(sharedBit);
  state.visible = !entry->StateFlagIsSet(KVxEntryBase::kInvisible);
  state.underFeature = !!KVx::FirstOf<KVxFeatureEntry>(entry->Parents());
  return true;
}

// Collects the sketches and work features.
class KVxCollectDerivableObjsVisitor final : public LHxVisitor {
 public:
  KVxCollectDerivableObjsVisitor(Util& util, Util::Derivables& objects, bool all)
      : util_(util), objects_(objects), all_(all) {}

  // Returning false cuts off the whole branch. A flat pattern part is left out this way, so its
  // contents are not collected beside those of the other parts; without the flat pattern
  // interface, each part is entered.
  bool ShouldVisitChildren(const LHxContext&, UloRef<LHxEntry> entry) override {
    if (const UloRef<KVxPartEntry> part(entry); part && part->Part()) {
      auto* flatPattern = FindInterface<IFxFlatPattern>(Ulo::InterfaceSet(entry), HWxGuidForIFxFlatPattern());
      return !flatPattern || !flatPattern->IsFlatPatternPart(part->Part()->GetFragment());
    }
    return !UloRef<YLxOriginFolderEntry>(entry) && !UloRef<KVxViewRepFolderEntry>(entry);
  }

  void VisitEntry(const LHxContext&, UloRef<LHxEntry> entry) override {
    const UloRef<QNxNode> node(entry->Subject());
    if (UloRef<KVxSketchEntry>(entry)) {
      if (IsAvailable(node, &Util::GetSketchEntryState)) objects_.sketches.Add(node);
    } else if (UloRef<KVxSketch3dEntry>(entry)) {
      if (IsAvailable(node, &Util::GetSketch3dEntryState)) objects_.sketches3d.Add(node);
    } else if (UloRef<KVxSketchRigidSetDefEntry>(entry)) {
      // A block definition is taken whatever its state, unlike the sketches above.
      objects_.sketchBlocks.Add(node);
    } else if (const UloRef<KVxCGEntry> work(entry); work) {
      AddWorkFeature(work->GetKind(), node);
    }
  }

 private:
  // Whether a sketch is free for other features: one that only the feature above it uses is not.
  bool IsAvailable(const UloRef<QNxNode>& sketch, bool (Util::*getState)(const UloRef<QNxNode>&, Util::EntryState&)) {
    // With all_ set the state is not queried. Otherwise a hidden, unshared sketch under a feature
    // fails all three tests and is left out, while the same sketch passes once it is shared. The
    // call through the pointer is virtual, so it ends in the override for part documents.
    Util::EntryState state;
    return all_ || ((util_.*getState)(sketch, state) && (state.visible || !state.underFeature || state.shared));
  }

  // Every part has an origin of its own.
  void AddWorkFeature(KVxCGEntry::EKind kind, const UloRef<QNxNode>& node) {
    switch (kind) {
      case KVxCGEntry::E_Plane:
      case KVxCGEntry::E_FixedPlane:
        objects_.workPlanes.Add(node);
        break;
      case KVxCGEntry::E_Axis:
      case KVxCGEntry::E_FixedAxis:
        objects_.workAxes.Add(node);
        break;
      case KVxCGEntry::E_Point:
      case KVxCGEntry::E_FixedPoint:
        objects_.workPoints.Add(node);
        break;
      // Work features of other kinds are dropped without notice.
      default:
        break;
    }
  }

  Util& util_;
  Util::Derivables& objects_;
  const bool all_;
};

// Sorts a body into one list at most. A composite needs just one member with a shape and returns
// early, so it is never counted as a solid or surface as well.
void AddBody(const UloRef<QNxBody>& body, Util::Derivables& objects) {
  if (const UloRef<QNxMultiBody> composite(body); composite) {
    const std::vector<ZOxBODY> members = composite->GetModelerBodies();
    const bool hasShape = std::any_of(members.begin(), members.end(), [](const ZOxBODY& one) { return !one.IsNull(); });
    if (hasShape) objects.multiBodies.Add(body);
    return;
  }
  const ZOxBODY shape = body->GetModelerBody();
  // The topology is read below, so a body without a shape must leave here.
  if (!shape) return;
  // A solid that lost a face is a surface, too.
  if (body->GetType() == OWx::eSurface || !shape.Topology()->IsSolid()) {
    objects.surfaceBodies.Add(body);
  } else if (body->GetType() == OWx::eSolid) {
    objects.solidBodies.Add(body);
  }
}

// Takes all bodies of the part, or just the listed ones that are not consumed. The interface is
// looked up before the choice, so without it no bodies are collected in either case.
void CollectBodies(const UloRef<QNxPart>& part, bool all, Util::Derivables& objects) {
  auto* util = Ulo::StaticInterfaceSet()->Find<IFxBodyManagerUtil>(HWxGuidForIFxBodyManagerUtil());
  if (!part || !util) return;
  IFxBodyManagerUtil::Bodies bodies;
  if (all) {
    bodies = part->GetBodies();
  } else {
    util->ListBodies(part, bodies);
  }
  for (const UloRef<QNxBody>& body : bodies) {
    if (all || !util->IsConsumed(part, body->GetNodeId())) AddBody(body, objects);
  }
}

}  // namespace

// Earlier contents of the result are dropped, but only once a document is known. True means that
// the search ran, even if the lists stayed empty.
bool KVxIFxBrowserUtil::GetDerivableObjects(Derivables& objects, bool all, const std::wstring&) {
  if (!Document()) return false;
  objects = {};
  KVxCollectDerivableObjsVisitor visitor(*this, objects, all);
  KVx::Traverse(Document(), visitor);
  // If the design unit is not a part, this adds nothing and the sketches and work features found
  // so far remain.
  CollectBodies(UloRef<QNxPart>(Document()->GetDesignUnit()), all, objects);
  return true;
}

bool KVxIFxBrowserUtil::GetSketchEntryState(const UloRef<QNxNode>& node, EntryState& state) {
  return StateOf<KVxSketchEntry>(UloRef<KVxEntryBase>(GetBrowserEntry(node)), KVxSketchEntryBase::E_Shared, state);
}
bool KVxIFxBrowserUtil::GetSketch3dEntryState(const UloRef<QNxNode>& node, EntryState& state) {
  return StateOf<KVxSketch3dEntry>(UloRef<KVxEntryBase>(GetBrowserEntry(node)), KVxSketchEntryBase::E_Shared, state);
}
bool KVxIFxBrowserUtil::GetFeatureEntryState(const UloRef<QNxNode>& node, EntryState& state) {
  return StateOf<KVxFeatureEntry, KVxDerivedOccFeatureEntry>(UloRef<KVxEntryBase>(GetBrowserEntry(node)),
                                                             KVxFeatureEntry::E_Shared, state);
}

IFxBrowserUtil::EntryType KVxIFxBrowserUtil::GetBrowserEntryType(const UloRef<LHxEntry>& entry) {
  // The first matching row wins, so an entry whose class derives from the classes of two rows gets
  // the type of the upper one. A null entry matches no row and goes on to the base class.
  for (const auto& [entryClass, type] : types) {
    if (entry && entryClass()->IsMetaBaseOf(entry.TypeOf())) return type;
  }
  return JUxIFxBrowserUtil::GetBrowserEntryType(entry);
}

void KVxIFxBrowserUtil::ResetFeatureEntryIcon(const UloRef<QNxNode>& node) {
  const UloRef<KVxFeatureEntry> entry(GetBrowserEntry(node));
  if (!entry) return;
  // The nil id must be set before the event, so that a listener that reads the icon in reply finds
  // the new value.
  entry->SetIconGuid(HWxGUID::c_nil);
  QNxNodeEvent::Raise(node);
}

// Entries that are neither references nor work features have no such cache and give false.
bool KVxIFxBrowserUtil::HasValidCrossRefCache(const UloRef<LHxEntry>& entry) {
  if (const UloRef<YLxReferenceEntryBase> reference(entry); reference) return reference->HasValidCrossRefCache();
  const UloRef<KVxCGEntry> work(entry);
  return work && work->HasValidCrossRefCache();
}

UloRef<LHxEntry> KVxIFxBrowserUtil::GetDesignViewFolderEntry(const UloRef<QNxPart>& part) {
  const auto entry = KVx3daFolderEntry::FindPartEntry(dynamic_cast<KVxPartDoc*>(Document()), part);
  return entry ? entry->FindViewRepFolderEntry() : nullptr;
}
