/*
 * Holds an assembly in two segments, one for the model with its units and one for the scene, and
 * keeps the documents of its components open by borrowing them. OpenComponents fills components_
 * when a file is opened, and Insert by file name adds to it. SaveComponents goes through that list
 * and the instances, so that component files are written along with the assembly. OnStartingSave
 * notes a checksum of what stands where. Opening and inserting both look for an assembly that
 * contains itself.
 */
#include "others/oq/OQxAssmDoc.h"

#include <algorithm>
#include <bit>
#include <filesystem>
#include <set>

#include "gz/GZxDocManager.h"
#include "gz/SVxApp.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxResultMessageParent.h"
#include "others/oq/OQxAssmNode.h"
#include "others/oq/OQxRequests.h"
#include "others/ufr/UFRx.h"
#include "qn/node/QNxLostIds.h"
#include "qn/part/QNxAssembly.h"
#include "qn/units/QNxUnitManager.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloSegment.h"
#include "zo/body/Entity.h"

namespace {
constexpr HWxSource Fail{"oq\\OQxAssmDoc"};
constexpr uint32_t kNoComponent = 0xE04BF225, kCircle = 0xE04BF226, kNotSaved = 0xE04BF229, kIncomplete = 0xA04BF291,
                   kPartNotSaved = 0xA04BF297;
// Positions of the roots in the data segment. Stored documents are read by the same numbers, so
// the order must stay.
enum Root : uint32_t { kAssembly, kUnits };

// Gives null while the segment is absent, so the getters below can be called before anything is
// created or opened.
template <class T>
UloRef<T> RootOf(const GZxSegWrapper& segment, uint32_t index) {
  return UloRef<T>(segment.Segment() ? segment.Segment()->GetRoot(index) : UloRef<UloIDed>());
}

// Runs during static initialization, which ties the assembly template to this class; nothing reads
// the variable itself.
[[maybe_unused]] const bool registered = [] {
  SVxUtil::GetDocTemplate(GZxDocManager::kAssemblyTemplate)->SetDocClass(OQxAssmDoc::GetThisClass());
  return true;
}();
}  // namespace

OQxAssmDoc::OQxAssmDoc(GZxIFxDocProvider* provider)
    : YLxSceneDoc(provider), data_(this, L"AssemblySegment", nullptr, 2), graphics_(this, L"SceneSegment", nullptr, 1) {
  SetDocumentType(2);
}

UloRef<QNxAssembly> OQxAssmDoc::GetAssembly() const { return RootOf<QNxAssembly>(data_, kAssembly); }
UloRef<QNxDesignUnit> OQxAssmDoc::GetDesignUnit() { return GetAssembly(); }
UloRef<QNxUnitManager> OQxAssmDoc::GetUnitMgr() { return RootOf<QNxUnitManager>(data_, kUnits); }
UloRef<TQxGroupNode> OQxAssmDoc::GetSceneRoot() { return RootOf<OQxAssmNode>(graphics_, 0); }

bool OQxAssmDoc::CreateInitialData() {
  if (!data_.Create(0).IsOk() || !graphics_.Create(0).IsOk()) return false;
  data_.Segment()->SetRoot(kAssembly, UloRef<QNxAssembly>(Ulo::New<QNxAssembly>(data_.Segment(), L"Assembly")));
  data_.Segment()->SetRoot(kUnits, QNxUnitManager::Make(data_.Segment()));
  graphics_.Segment()->SetRoot(0, UloRef<OQxAssmNode>(Ulo::New<OQxAssmNode>(graphics_.Segment())));
  // The document is complete by now, and the result is dropped: a request that fails doesn't undo
  // the creation.
  if (SVxApp::Get()->TranscriptingOn()) (void)ProcessNoTxnRequest(new OQxNewAssemblyRequest);
  return true;
}

// The files are resolved before the segments are opened. A document without its assembly or its
// scene root counts as unreadable.
bool OQxAssmDoc::Resolve() {
  if (UFRxRep* files = GetUFRxRep()) files->ResolveFiles();
  return data_.Open() && graphics_.Open() && GetAssembly() && GetSceneRoot();
}

// Names of missing files are gathered in a set, so a part that is placed three times is named
// once, and one warning covers them all.
void OQxAssmDoc::OpenComponents() {
  std::set<std::wstring> missing;
  for (const UloRef<QNxComponentInstance>& instance : GetAssembly()->GetInstances()) {
    const UloRef<QNxComponentDef> definition = instance->GetComponentDef();
    const UloRef<UFRxInstance> file = definition ? definition->GetUFRxInstance() : nullptr;
    if (!file) continue;
    const std::wstring path = file->PathLoc().DocPath();
    // An entry is added even when no document could be had, which is why SaveComponents tests
    // Get() on each.
    if (!components_.emplace_back(file->Unresolved() ? std::wstring() : path).Get()) {
      missing.insert(UFRx::FileNameAndExt(path));
    }
  }
  std::wstring names;
  for (const std::wstring& name : missing) names += (names.empty() ? L"" : L", ") + name;
  if (!names.empty()) (void)HWxWarning(kIncomplete, {names});
}

bool OQxAssmDoc::InitializeOnOpen(GZxOpenFileOptions*) {
  OpenComponents();
  // Comes after OpenComponents, so that a circle by way of other files can be seen.
  if (!GetAssembly()->HasCircle()) return true;
  const HWxResult told = Fail(kCircle, 74, GetPathName());
  return false;
}

// Saves components that are open only for the assembly, for nobody else would, and new ones, which would be missing.
// The assembly is saved without those that can't be, and the user is told which.
void OQxAssmDoc::SaveComponents() const {
  std::vector<GZxSceneDoc*> documents;
  for (const GZxBorrowedDocument& component : components_) {
    if (!component.IsUsers() && component.Get()) documents.push_back(component.Get());
  }
  for (const UloRef<QNxComponentInstance>& instance : GetAssembly()->GetInstances()) {
    GZxSceneDoc* document = instance->GetComponent() ? SVxDocUtil::DocumentOf(instance->GetComponent()) : nullptr;
    std::error_code ignored;
    // With an error code, exists() doesn't throw but answers false, so a path that can't be
    // examined counts as new.
    const bool isNew = document && !std::filesystem::exists(HWxPath::OnDisk(document->GetPathName()), ignored);
    if (isNew) documents.push_back(document);
  }
  for (GZxSceneDoc* document : documents) {
    // Stands before the test for changes: an inner assembly may be unchanged itself and still have
    // components to save.
    if (const auto* inner = dynamic_cast<OQxAssmDoc*>(document)) inner->SaveComponents();
    if (!document->IsModified()) continue;
    HWxResultMessageParent messages;
    const HWxResult saved = document->Save(document->GetPathName(), E_Save);
    // Drops what the save reported on its own, so that the warning below, with the text of the
    // result, speaks for it.
    messages.AbortMessages();
    if (!saved.IsOk()) (void)HWxWarning(kPartNotSaved, {UFRx::FileNameAndExt(document->GetPathName()), saved.Text()});
  }
}

// A copy is a file that the user keeps beside his own ones: those stay as they are.
HWxResult OQxAssmDoc::OnPreSave(const std::wstring&) {
  // Components that fail have been told of by warnings; the result stays good, and the assembly is
  // saved all the same.
  if (GetSaveType() != E_SaveCopyAs) SaveComponents();
  return {};
}

// Lists each file once and mixes the id, file number and place of every instance into one sum.
// Instances of files A, B and A get the numbers 0, 1 and 0, and the list holds A and B.
UFRxShape OQxAssmDoc::GetShape() const {
  UFRxShape shape{true, 1, 1, 1, {}};
  const QNxLostIds::Lost lost = QNxLostIds::All(GetAssembly()->GetFragment());
  for (const UloRef<QNxComponentInstance>& instance : GetAssembly()->GetInstances()) {
    const UFRxReference file = instance->GetComponentDef()->GetUFRxInstance()->Reference();
    const auto known = std::ranges::find(shape.components, file.path, &UFRxReference::path);
    // For a file not yet listed this is the size of the list, which is the index it gets on the
    // next line. It must be taken before push_back, which can invalidate the iterators.
    const auto number = static_cast<uint64_t>(known - shape.components.begin());
    if (known == shape.components.end()) shape.components.push_back(file);
    // One that was undone and inserted anew has its id, and may stand in its place.
    const uint64_t given = QNxLostIds::LastGiven(lost, instance->GetNodeId());
    shape.bodies = zox::Mix(shape.bodies, instance->GetNodeId(), number ^ given);
    // The upper three rows of the matrix, four columns each: i = 7 is row 1, column 3. Bits are
    // compared rather than values, so the smallest move changes the sum.
    for (size_t i = 0; i < 12; ++i) {
      shape.bodies = zox::Mix(shape.bodies, std::bit_cast<uint64_t>(instance->GetPlace()(i / 4, i % 4)));
    }
  }
  // Visibility isn't mixed in, so both sums are the same.
  shape.visibleBodies = shape.bodies;
  return shape;
}

// Notes the shape for parts that are derived from the assembly
void OQxAssmDoc::OnStartingSave() {
  GetUFRxRep()->ReferFrom(GetNewPathName());
  GetShape().Record(*GetUloDb());
  QNxLostIds::Of(GetAssembly()->GetFragment()).Store();
}

// The instance is added before the test for a circle, because only then does the inner assembly
// show it. If B already contains A, putting B into A makes B contain itself by way of A. On that
// failure the instance is already in place, and the caller has to undo it. A component that is no
// assembly skips the test.
HWxResult OQxAssmDoc::Insert(const UloRef<QNxAssembly>& assembly, const UloRef<QNxComponent>& component,
                             const WrgMatrix3d& place, UloRef<QNxComponentInstance>& instance) {
  const GZxSceneDoc* document = SVxDocUtil::DocumentOf(component);
  if (!document || document->GetPathName().empty()) return Fail(kNotSaved, 81);
  UFRxRep* files = UFRx::RepOf(assembly);
  const UloRef<UFRxInstance> file(files ? files->AddInstance(HWxPathLocation(HWxPath(document->GetPathName())))
                                        : nullptr);
  const UloRef<QNxComponentDef> definition(Ulo::New<QNxComponentDef>(Ulo::SegmentOf(assembly), component, file));
  instance = assembly->AddInstance(definition, place);
  const UloRef<QNxAssembly> inner(component);
  return inner && inner->HasCircle() ? Fail(kCircle, 89, document->GetPathName()) : HWxResult();
}

HWxResult OQxAssmDoc::Insert(const std::wstring& file, const WrgMatrix3d& place,
                             UloRef<QNxComponentInstance>& instance) {
  GZxBorrowedDocument document = GZxBorrowedDocument::At(file);
  if (!document.Get()) return Fail(kNoComponent, 98, file);
  HWX_TRY(Insert(GetAssembly(), UloRef<QNxComponent>(document.Get()->GetPrimaryDesignUnit()), place, instance));
  // Kept only after success; on a failure above, the local borrow ends with the function.
  components_.push_back(std::move(document));
  return {};
}
