/*
 * Reads the browser tree of a part document and builds change requests for it, for callers that
 * know just the interface. The collecting methods set up a visitor and run it over the tree or
 * from a given path, and the visitor fills the caller's lists directly. The request builders
 * construct a request and return it without executing it, so the caller decides when the document
 * changes. The two methods for reference children and InitializeBaseBody act at once instead.
 * Where a document has to be a part, AsPart decides, and other documents give false or null.
 */
#include "Interfaces/KVxIFxPartUtil.h"

#include "Main/Document/KVxBrowserSearch.h"
#include "Main/Document/KVxInit.h"
#include "Main/Document/KVxPartDoc.h"
#include "Main/KVxUtil.h"
#include "Request/Appearance/BodyColorReq.h"
#include "Request/Appearance/FaceColorReq.h"
#include "Request/Delete/DeleteRequest.h"
#include "Main/Document/KVxDocRequest.h"
#include "Request/Mesh/MeshColorReq.h"
#include "Request/PartRequests.h"
#include "browser/features/KVxFeatureEntry.h"
#include "browser/model/KVxBodyEntry.h"
#include "gz/GZxCompositChangeRequest.h"
#include "gz/GZxEditContext.h"
#include "gz/SVxDocUtil.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxContext.h"
#include "lh/LHxVisitor.h"
#include "lh/YLxEntries.h"
#include "others/ifx/IFxPartDesignViewUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxOccurrence.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "yl/feature/IncludeWireBodies.h"
#include "yl/feature/Sketch3dRequests.h"
#include "yl/select/KVxPartSelection.h"

namespace {

using Entries = IFxPartUtil::Entries;

// Another kind of document and a null pointer both come out as null, so one test after the call
// covers the two.
KVxPartDoc* AsPart(GZxSceneDoc* document) { return dynamic_cast<KVxPartDoc*>(document); }

// Lists the outermost feature entries of a tree together with the features they show. Both lists
// grow in the same step, so index i in one belongs to index i in the other.
class KVxCollectFeaturesVisitor final : public LHxVisitor {
 public:
  KVxCollectFeaturesVisitor(Entries& entries, UloRefVect& features) : entries_(entries), features_(features) {}

  void VisitEntry(const LHxContext&, UloRef<LHxEntry> entry) override {
    const UloRef<KVxFeatureEntry> shown(entry);
    // An entry without a subject is passed over, which keeps null out of the feature list.
    if (!shown || !shown->Subject()) return;
    entries_.push_back(entry);
    features_.push_back(shown->Subject());
    found_ = true;
  }
  // After a hit the walk does not go beneath that entry, so features nested under a feature are
  // left out.
  bool ShouldVisitChildren(const LHxContext&, UloRef<LHxEntry>) override { return !found_; }
  // VisitEntry never clears the mark, so without this reset the walk would stop descending for the
  // entries that follow a feature.
  void OnPostVisit(const LHxContext&, UloRef<LHxEntry>) override { found_ = false; }

 private:
  Entries& entries_;
  UloRefVect& features_;
  bool found_ = false;
};

// Bodies that were used up keep their entries.
bool IsOfShownBody(const UloRef<LHxEntry>& entry) {
  // The class of the entry is tested before its subject is read, so a row of another class that
  // shows a body does not count.
  const UloRef<QNxBody> body(UloRef<KVxBodyEntry>(entry) ? entry->Subject() : nullptr);
  return body && !body->IsNull();
}

// Folders are recognized here by the class of the entry, whereas KVxBodyVisitor goes by the object
// that the entry shows.
class KVxBodyEntryCollector final : public LHxVisitor {
 public:
  explicit KVxBodyEntryCollector(Entries& entries) : entries_(entries) {}

  void VisitEntry(const LHxContext&, UloRef<LHxEntry> entry) override {
    if (IsOfShownBody(entry)) entries_.push_back(entry);
  }
  bool ShouldVisitChildren(const LHxContext&, UloRef<LHxEntry> entry) override {
    return !!UloRef<KVxBodyFolderEntry>(entry);
  }

 private:
  Entries& entries_;
};

// The selection that a row stands for: what its client selects, or where that has no say, what the row shows.
SmartPtr<HWxSelection> SelectionOf(const LHxContext& context, const UloRef<LHxEntry>& entry) {
  if (SmartPtr<HWxSelection> selection = context.Select(entry)) return selection;
  // The context's path does not include the row yet, so it is extended for the fallback
  // selections.
  const LHxAbsPath path = context.Path().Extended(entry);
  // The first match wins, from feature to body to node. A row that shows none of them yields null,
  // and Select then leaves it out.
  if (const UloRef<QNxFeature> feature(entry->Subject()); feature) return new KVxFeatureSelection(feature, path, {});
  if (const UloRef<QNxBody> body(entry->Subject()); body) return new KVxBodySelection(body, path, {});
  if (const UloRef<QNxNode> node(entry->Subject()); node) return new KVxNodeSelection(node, path, {});
  return {};
}

void Select(const LHxContext& context, const UloRef<LHxEntry>& entry, IFxPartUtil::Selections& selections) {
  if (const SmartPtr<HWxSelection> selection = SelectionOf(context, entry)) selections.push_back(selection);
}

class KVxBodyVisitor final : public LHxVisitor {
 public:
  explicit KVxBodyVisitor(IFxPartUtil::Selections& selections) : selections_(selections) {}

  void VisitEntry(const LHxContext& context, UloRef<LHxEntry> entry) override {
    if (IsOfShownBody(entry)) Select(context, entry, selections_);
  }
  bool ShouldVisitChildren(const LHxContext&, UloRef<LHxEntry> entry) override {
    return !!UloRef<QNxBodyFolder>(entry->Subject());
  }

 private:
  IFxPartUtil::Selections& selections_;
};

// Below what it collects it looks for the notes on it.
class KVxCollectFeaturesSketchesVisitor final : public LHxVisitor {
 public:
  // `features` chooses between two walks: true gathers features and geometry, false gathers
  // sketches. Notes beneath an opening row are added in both.
  KVxCollectFeaturesSketchesVisitor(IFxPartUtil::Selections& selections, bool features)
      : selections_(selections), features_(features) {}

  void VisitEntry(const LHxContext& context, UloRef<LHxEntry> entry) override {
    // Worked out anew at each visit, because an opener without children leaves inside_ set while
    // depth_ is 0, and the next sibling must not count as lying beneath it.
    inside_ = depth_ > 0;
    const UloRef<QNxGeometry3> geometry(entry->Subject());
    const bool isSketch = !features_ && UloRef<QNxSketch>(entry->Subject());
    const bool isFeature = features_ && UloRef<QNxFeature>(entry->Subject());
    const bool isWork = features_ && geometry && geometry->IsWorkGeometry();
    // Base work geometry is still collected below but opens nothing, so notes under it are ignored
    // unless a row further up is open.
    const bool opens = isSketch || isFeature || (isWork && !geometry->IsGeomFlagOn(QNxGeometry::kBase));
    const bool isNote = inside_ && KVx::IsOf(entry, "NBxNote");
    if (opens && !inside_) {
      inside_ = true;
      // The outermost opener restarts the count. A feature sets depth_ to 0, going down to its
      // children makes it 1 and to grandchildren 2, and coming back to 0 ends the inside state.
      depth_ = 0;
    }
    // One joint condition keeps a row that meets several of the tests from being added twice.
    if (isSketch || isFeature || (features_ && geometry) || isNote) Select(context, entry, selections_);
  }
  bool ShouldVisitChildren(const LHxContext&, UloRef<LHxEntry> entry) override {
    // Body folders stay shut in both modes. When features are wanted sketches stay shut too, so
    // nothing beneath a sketch is listed.
    return !UloRef<QNxBodyFolder>(entry->Subject()) && !(features_ && UloRef<QNxSketch>(entry->Subject()));
  }
  // inside_ counts as 1 or 0, so levels outside an opener leave depth_ alone.
  void OnPreVisitFirstChild(const LHxContext&) override { depth_ += inside_; }
  void OnPostVisitLastChild(const LHxContext&) override {
    // Undoes the step above. If a childless opener is the last of its level, depth_ goes from 0 to
    // -1, which still reads as outside, and the next opener sets it to 0.
    if (inside_) inside_ = --depth_ > 0;
  }

 private:
  IFxPartUtil::Selections& selections_;
  bool features_;
  bool inside_ = false;
  int depth_ = -1;
};

// Serves both overloads of CreateDeleteRequest, whose inputs differ in type alone.
template <class Input>
SmartPtr<GZxChangeRequest> Deletion(const Input& input, bool withDependents) {
  const SmartPtr<RQxDeleteRequest> request = new RQxDeleteRequest(input);
  request->SetTryToDeleteDependents(withDependents);
  return request;
}

// Calls `run` for the reference entries directly under the feature's own entry. The result tells
// whether the feature has an entry, so true can also mean that no reference child was found.
template <class Do>
bool ForEachReference(const UloRef<QNxNode>& feature, Do run) {
  KVxPartDoc* document = KVxPartDoc::Of(feature);
  const UloRef<KVxFeatureEntry> entry = KVxFeatureEntry::GetFeatureEntry(document, feature);
  if (!entry) return false;
  for (const UloRef<LHxEntry>& child : KVx::Children(document, entry)) {
    if (const UloRef<YLxReferenceFeatureEntry> reference(child); reference) run(*entry, reference);
  }
  return true;
}

}  // namespace

// For a document that is not a part the lists are left untouched. Otherwise both are emptied first
// and come back equal in length.
bool KVxIFxPartUtil::GetFeatureEntries(GZxSceneDoc* document, Entries& entries, UloRefVect& features) {
  KVxPartDoc* part = AsPart(document);
  if (!part) return false;
  entries.clear();
  features.clear();
  KVxCollectFeaturesVisitor visitor(entries, features);
  KVx::Traverse(part, visitor);
  return true;
}

// Appends to `entries` without clearing it, unlike GetFeatureEntries, so a caller that reuses a
// list must empty it. The document needs a default arrangement with a root entry but does not have
// to be a part.
void KVxIFxPartUtil::GetBodyEntries(GZxSceneDoc* document, Entries& entries) {
  const UloRef<LHxArrangement> arrangement = document ? document->GetDefaultArrangement() : nullptr;
  const UloRef<LHxEntry> root = arrangement ? arrangement->RootEntry() : nullptr;
  if (!root) return;
  KVxBodyEntryCollector visitor(entries);
  LHxContext(LHxAbsPath(arrangement, {root})).Traverse(&visitor);
}

// A start path changes where the walk begins but does not replace the document, which must be a
// part either way. On false the caller's selections stay as they were.
bool KVxIFxPartUtil::CollectFeatureOrSketchSelections(GZxSceneDoc* document, Selections& selections, bool features,
                                                      const LHxAbsPath* start) {
  if (!AsPart(document)) return false;
  selections.clear();
  KVxCollectFeaturesSketchesVisitor visitor(selections, features);
  if (start) {
    LHxContext(*start).Traverse(&visitor);
  } else {
    KVx::Traverse(document, visitor);
  }
  return true;
}

// There is no document to fall back on here, so a null start gives false and leaves the selections
// untouched.
bool KVxIFxPartUtil::CollectBodySelections(Selections& selections, const LHxAbsPath* start) {
  if (!start) return false;
  selections.clear();
  KVxBodyVisitor visitor(selections);
  LHxContext(*start).Traverse(&visitor);
  return true;
}

UloRef<QNxFeature> KVxIFxPartUtil::GetFeatureFromSelection(const GZxSelection* selection) {
  return selection ? KVxUtil::GetFeatureFromTQxSelection(selection) : nullptr;
}

UloRef<QNxPart> KVxIFxPartUtil::GetPart(GZxSceneDoc* document) {
  KVxPartDoc* part = AsPart(document);
  return part ? part->GetPart() : nullptr;
}

// True when the part is set to render as its material and the name of its current color equals the
// name of the material's rendering style. The comparison is by name, not by object, and a missing
// material, look or view utility gives false.
bool KVxIFxPartUtil::IsPartColorAsMaterial(GZxSceneDoc* document) {
  KVxPartDoc* part = AsPart(document);
  if (!part || !part->ShouldRenderAsMaterial()) return false;
  auto* views = FindInterface<IFxPartDesignViewUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxPartDesignViewUtil());
  const UloRef<GZxMaterialStyle> material = part->GetMaterialStyle();
  const UloRef<GZxRenderingStyle> look = material ? material->GetRenderingStyle() : nullptr;
  return views && look && views->GetPartColorName(part) == look->GetStyleName();
}

// Goes from a part that is edited in place out to the surrounding assembly, and finds the instance
// that the first preselected item there belongs to. The result is null if there is no such editor,
// if the outer document holds no assembly or if nothing is preselected.
UloRef<QNxComponentInstance> KVxIFxPartUtil::GetPreselectedInstance(const UloRefBase& object) {
  KVxPartDoc* part = KVxPartDoc::Of(object);
  const GZxInPlaceEditServer* server = part ? part->GetInPlaceEditServer() : nullptr;
  GZxSceneDoc* outer = server && server->IsConnectedTo() ? server->GetInPlaceEditor()->GetDocument() : nullptr;
  GZxEditContext* edited = outer ? outer->GetEditContext() : nullptr;
  const UloRef<QNxAssembly> assembly(outer ? outer->GetDesignUnit() : nullptr);
  // The order matters: a non-null `assembly` proves that `outer` is set, so the preselection can
  // be read last, and the emptiness test guards the First call below.
  if (!edited || !assembly || outer->GetPreSelectionSet()->IsEmpty()) return {};
  const SmartPtr<TQxSelection> picked(outer->GetPreSelectionSet()->First());
  const QNxOccurrencePtr occurrence = picked ? edited->GetOccurrence(picked->GetPath(), 0) : nullptr;
  // The pick leads to an occurrence in the edit context, and the path of that occurrence is what
  // the assembly can look up.
  return occurrence ? assembly->FindInstance(occurrence.Get()->GetPath()) : nullptr;
}

KVxIFxPartUtil::Request KVxIFxPartUtil::CreateDeleteRequest(const QNxNodeSet& nodes, bool withDependents) {
  return Deletion(nodes, withDependents);
}
KVxIFxPartUtil::Request KVxIFxPartUtil::CreateDeleteRequest(const DeleteData* data, bool withDependents) {
  return Deletion(data, withDependents);
}
KVxIFxPartUtil::Request KVxIFxPartUtil::CreateFFColorChangeRequest(FFColorData* data) {
  return new KVxFFColorChangeReq(data);
}
KVxIFxPartUtil::Request KVxIFxPartUtil::CreateBodyTextureRequest(
    const std::vector<UloRef<QNxBody>>& bodies, const TQxTextureTypePrimAttr::TextureParameters& parameters) {
  return new RQxBodyTextureRequest(bodies, parameters);
}
KVxIFxPartUtil::Request KVxIFxPartUtil::CreateBodyColorRequest(const std::vector<UloRef<QNxBody>>& bodies,
                                                               const UloRef<GZxRenderingStyle>& style) {
  return new RQxBodyColorRequest(bodies, style);
}
KVxIFxPartUtil::Request KVxIFxPartUtil::CreateMeshColorChangeRequest(const std::vector<UloRef<QNxMeshFeature>>& meshes,
                                                                     const std::wstring& color) {
  return new KVxMeshColorChangeReq(meshes, color);
}

KVxIFxPartUtil::Request KVxIFxPartUtil::CreateNewSketch3dRequest(const UloRef<QNxPart>& part) {
  return new RQxNewSketch3dReq(part);
}
// Expects a request of the type that CreateNewSketch3dRequest makes; null or another type gives
// null.
UloRef<QNxSketch3d> KVxIFxPartUtil::GetNewSketch3d(GZxChangeRequest* request) {
  const auto* made = dynamic_cast<RQxNewSketch3dReq*>(request);
  return made ? made->GetSketch() : nullptr;
}
KVxIFxPartUtil::Request KVxIFxPartUtil::CreateAddSketchDataToBodyManagerRequest(const UloRef<QNxPart>& part,
                                                                                const UloRef<QNxSketch3d>& sketch) {
  const SmartPtr<RQxAddSketchDataToBodyManager> request = new RQxAddSketchDataToBodyManager;
  request->SetPart(part);
  request->Get3dSketches().push_back(sketch);
  return request;
}
KVxIFxPartUtil::Request KVxIFxPartUtil::CreateIncludeWireBodiesRequest(const UloRef<QNxSketch3d>& sketch,
                                                                       const std::vector<ZOxENTITY>& entities,
                                                                       bool fixed) {
  return new RQxIncludeWireBodiesReq(sketch, entities, fixed);
}
KVxIFxPartUtil::Request KVxIFxPartUtil::CreateBrowserReorderSurgeryRequest() { return new RQxDoBrowserReorderSurgery; }
// A null request or one of another type is ignored without notice, so pass what
// CreateBrowserReorderSurgeryRequest returned.
void KVxIFxPartUtil::SetBrowserReorderSurgeryData(GZxChangeRequest* request, const UloRef<QNxComplexTemplate>& part,
                                                  const UloRef<QNxNode>& first, const UloRef<QNxNode>& last,
                                                  const UloRef<QNxNode>& anchor,
                                                  QNxBrowserUtil::EInsertionLocationType location) {
  auto* reorder = dynamic_cast<RQxDoBrowserReorderSurgery*>(request);
  if (reorder) reorder->SetRequestData(part, first, last, anchor, location);
}
KVxIFxPartUtil::Request KVxIFxPartUtil::CreateUpdateActiveMatStyleRequest(const UloRef<GZxMaterialStyle>& style) {
  return new KVxUpdateActiveMatStyleReq(style);
}

SmartPtr<GZxCompositChangeRequest> KVxIFxPartUtil::CreateFeatPropCompositeRequest() {
  return KVxCompositeRequests::CreateFeatPropCompositeRequest();
}

// The parent lets go of the child before the child is deleted; in the other order it would briefly
// list an entry that is gone.
bool KVxIFxPartUtil::RemoveReferenceFeatureChildren(const UloRef<QNxNode>& feature) {
  return ForEachReference(feature, [](KVxFeatureEntry& entry, const UloRef<YLxReferenceFeatureEntry>& reference) {
    entry.RemoveChild(reference);
    Ulo::Delete(reference);
  });
}
// Marks the child entries as modified and leaves them in place under the feature.
bool KVxIFxPartUtil::RefreshReferenceFeatureChildren(const UloRef<QNxNode>& feature) {
  return ForEachReference(
      feature, [](KVxFeatureEntry&, const UloRef<YLxReferenceFeatureEntry>& reference) { reference->SetModified(); });
}

// The last two arguments of the KVxInit call are fixed here, so users of the interface cannot vary
// them.
UloRef<QNxFeature> KVxIFxPartUtil::InitializeBaseBody(GZxSceneDoc* document, const ZOxBODY& body,
                                                      const HWxGUID& templateId, bool newResultBody,
                                                      QNxTranslatorCreateIFOHelper* importHelper, bool tSpline,
                                                      bool markAsRMM) {
  KVxPartDoc* part = AsPart(document);
  if (!part) return {};
  return KVxInit::InitializeBaseBody(part, body, templateId, newResultBody, importHelper, tSpline, markAsRMM, false, 0);
}
