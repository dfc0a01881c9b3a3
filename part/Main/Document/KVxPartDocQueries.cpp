/*
 * Answers questions about an open part document: its kind, whether it is empty or editable,
 * whether its master design view is active, and its units. It also finds the browser entry that
 * shows an object, translates between scene and browser paths, and lists the document's contents
 * for a dump. Entries are looked up through an entry manager first, with a walk through the tree
 * as a second way for flat patterns. The dump leaves a helper object in the document, because the
 * list it fills holds bare pointers.
 */
#include <algorithm>

#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxForms.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "gz/GZxDesignViewManager.h"
#include "hwx/HWxStringResource.h"
#include "lh/KVxEntryManager.h"
#include "lh/LHxAbsPath.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxContext.h"
#include "others/ufr/UFRx.h"
#include "qn/part/QNxIFxDesel.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxUnitUtil.h"
#include "tq/TQxScenePath.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxComponentNode.h"
#include "ulo/UloDatabase.h"
#include "zo/handles/UloKernelEntityContainer.h"
#include "zo/handles/ZOxENTITY.h"

namespace {

// Holds the bodies of a part when its parts are listed.
class BodyContainerDump : public IDumpObj {
 public:
  // Shares the container by reference; a null one is accepted and then yields no children.
  explicit BodyContainerDump(UloRef<UloKernelEntityContainer> bodies) : bodies_(std::move(bodies)) {}
  std::wstring Dump_Name() const override { return L"[BodyContainer]"; }
  void Dump_Children(int, std::vector<const IDumpObj*>& children) const override {
    if (bodies_) children.push_back(bodies_.Get());
  }
  bool Dump_IsTemporary() const override { return true; }

 private:
  UloRef<UloKernelEntityContainer> bodies_;
};

// The entry below `path` that shows the object, depth first.
UloRef<LHxEntry> FindBelow(const UloRef<LHxEntry>& entry, const LHxAbsPath& path, const UloRef<UloIDed>& object) {
  if (!entry) return {};
  if (entry->Subject() == object) return entry;
  // Each level extends a copy of its own, so that siblings start from the same path. Below a root
  // R with a child C, the children of C are listed under the given path plus R and C.
  LHxAbsPath inner = path;
  inner.Push(entry);
  for (const UloRef<LHxEntry>& child : entry->Children(LHxContext(inner))) {
    if (UloRef<LHxEntry> found = FindBelow(child, inner, object)) return found;
  }
  return {};
}

}  // namespace

bool KVxPartDoc::IsFlatPatternDocument() const {
  return GetDocSubType() && GetDocSubType()->GetCLSID() == KVxFlatPatternSubTypeCLSID;
}

// Empty means no modeler bodies and no planar sketch with geometry in it. Other sketches do not
// count, and neither does origin geometry, so a new part with a blank base sketch is empty.
// Without a part the answer is false.
bool KVxPartDoc::IsEmpty() {
  UloRef<QNxPart> part = GetPart();
  if (!part) return false;
  std::vector<ZOxBODY> bodies;
  part->GetModelerBodies(bodies);
  if (!bodies.empty()) return false;
  std::vector<UloRef<QNxSketch>> sketches;
  part->GetAllSketches(sketches);
  return std::all_of(sketches.begin(), sketches.end(), [](const UloRef<QNxSketch>& sketch) {
    auto planar = UloRef<QNxPlanarSketch>(sketch);
    return !planar || planar->GetGeometries().empty();
  });
}

bool KVxPartDoc::IsActiveDVMaster() {
  UloRef<GZxDesignViewManager> manager = GetDesignViewMgr();
  UloRef<GZxDesignView> active = manager ? manager->GetActiveDesignView(false) : UloRef<GZxDesignView>();
  // No manager or no active view counts as the master too.
  return !active || active->GetName() == GZxDesignView::MasterName();
}

// A null pointer returns false before anything is written. After that the outputs are set to 0 and
// filled until a query fails: if the one for mass does, length already has its value, while angle,
// time and both precisions are still 0. The values are therefore complete only when the result is
// true.
bool KVxPartDoc::GetUnitsandPrecision(long* length, long* angle, long* time, long* mass, long* lengthPrecision,
                                      long* anglePrecision) {
  if (!length || !angle || !time || !mass || !lengthPrecision || !anglePrecision) return false;
  for (long* out : {length, angle, time, mass, lengthPrecision, anglePrecision}) *out = 0;
  UloRef<QNxUnitManager> units = GetUnitMgr();
  return units && QNxUnitUtil::GetLengthUnits(units, *length) && QNxUnitUtil::GetMassUnits(units, *mass) &&
         QNxUnitUtil::GetAngleUnits(units, *angle) && QNxUnitUtil::GetTimeUnits(units, *time) &&
         QNxUnitUtil::GetAngleUnitsPrecision(units, *anglePrecision) &&
         QNxUnitUtil::GetLengthUnitsPrecision(units, *lengthPrecision);
}

// A member of a part family may be kept from being changed by itself.
bool KVxPartDoc::IsEditable() {
  // A proxy is not editable, whatever its file or family says.
  if (proxy_) return false;
  const UFRxDocument* file = GetUFRxRep() ? GetUFRxRep()->Document() : nullptr;
  if (!file || !file->IsFactoryMember()) return true;
  auto* family = FindInterface<IFxDesel>(GZx::InterfaceSet(this), HWxGuidForIFxDesel());
  // A member without a family interface may be edited; it takes the family's explicit word to
  // forbid it.
  return !family || !family->IsNotEditable();
}

UloRef<LHxEntry> KVxPartDoc::GetEntryOf(const UloRef<UloIDed>& object) {
  // An object from another database cannot have an entry in this document's browser, so the search
  // is not even begun.
  if (!object || object.IsTargetBogus() || Ulo::DatabaseOf(object) != GetUloDb()) return {};
  UloRef<KVxEntryManager> manager = KVxForms::EntryManagerOf(this, object);
  if (!manager) return {};
  KVxEntryFindContext context;
  context.subject = object;
  std::vector<KVxEntryBase*> entries;
  manager->FindBrowserEntry(context, entries);
  // When several entries show the object, the first one found is taken.
  if (!entries.empty()) return UloRef<LHxEntry>(entries.front());
  // Only the entries of flat patterns may lie outside the part's own tree.
  const UloRef<LHxDocManager> browser = IsFlatPatternDocument() ? GetBrowserMgr() : nullptr;
  // Walks the whole tree if it must, which is why the manager is asked first. For other documents
  // browser is null, and so is the answer.
  return browser ? FindBelow(GetBrowserRoot(), LHxAbsPath(browser->GetPathTranslator()), object) : nullptr;
}

// The target when the paths are of these classes, and are said to be.
template <class Source, class Target>
static Target* Translates(const HWxHierPath& source, const std::type_info& sourceType, HWxHierPath& target,
                          const std::type_info& targetType) {
  // Both the stated type and the real class have to fit. The typeid comparison is exact, so a
  // stated subclass is turned down, while dynamic_cast makes sure that the object is what the
  // caller says.
  const bool isSource = sourceType == typeid(Source) && dynamic_cast<const Source*>(&source);
  return isSource && targetType == typeid(Target) ? dynamic_cast<Target*>(&target) : nullptr;
}

// The source path merely decides the direction; its own elements are not read. The target receives
// the root under which the part is found on the other side, added to what it already holds. Any
// other pair of types leaves the target as it was.
void KVxPartDoc::TranslateHierPath(const HWxHierPath& source, const std::type_info& sourceType, HWxHierPath& target,
                                   const std::type_info& targetType) {
  if (auto* browser = Translates<TQxScenePath, LHxAbsPath>(source, sourceType, target, targetType)) {
    const UloRef<LHxArrangement> arrangement = GetDefaultArrangement();
    if (arrangement) browser->Push(arrangement->RootEntry());
  } else if (auto* scene = Translates<LHxAbsPath, TQxScenePath>(source, sourceType, target, targetType)) {
    // Pushed from the outside inwards: the nodes above the part first, then the node of the part
    // itself.
    for (const UloRef<TQxGroupNode>& node : NodesAbovePart()) {
      if (node) scene->Push(node);
    }
    const auto part = TQxDataUtil::GetSceneTagMap()->GetScene<YLxComponentNode>(GetPart());
    if (part) scene->Push(part);
  }
}

void KVxPartDoc::Dump_Children(int type, std::vector<const IDumpObj*>& children) const {
  YLxSceneDoc::Dump_Children(type, children);
  // Other types get just what the base class lists.
  if (type != 0) return;
  // The dump is const, but it calls getters that are not and replaces bodiesDump_.
  auto* self = const_cast<KVxPartDoc*>(this);
  if (UloRef<KVxPartRepresentationMgr> manager = self->GetRepresentationManager()) {
    for (uint32_t i = 0; i < manager->NumRepresentations(); ++i) {
      UloRef<QNxPart> part = manager->GetRepresentation(i)->GetPart();
      // Adds the parts of the other representations; the current one is passed over.
      if (part && part != self->GetPart()) children.push_back(part.Get());
    }
  }
  // The document owns the helper, since the list keeps a bare pointer to it after the return. The
  // next dump of this type replaces it, and pointers from an earlier list are then dangling.
  self->bodiesDump_ = std::make_unique<BodyContainerDump>(self->GetBodyContainer());
  children.push_back(bodiesDump_.get());
}
