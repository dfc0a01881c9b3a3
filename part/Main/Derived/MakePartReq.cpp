/*
 * Makes a part that derives from a source part and, if asked, places it into an assembly. The
 * inputs come from the constructor or from a transcript line, which also rebuilds the tree of
 * choices in its present or its older form. _Execute settles for each target whether its document
 * was given or has to be made, runs the derive request and then PlacePart. When one of these
 * fails, the documents made here are given up again, while given ones are left alone. The source
 * must be known before the choice is read, because the tree is built from it.
 */
#include "Main/Derived/MakePartReq.h"

#include <filesystem>
#include <map>
#include <span>

#include "Main/Derived/DerivedPartReq.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxPath.h"
#include "others/oq/OQxAssmDoc.h"
#include "others/ufr/UFRx.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxIFxObjects.h"
#include "ulo/IFxInterfaceSet.h"

namespace {
constexpr HWxSource Fail{"Request\\MakePartReq"};
constexpr uint32_t kBadName = 0xE04B5857, kCannotMake = 0xE04B5E19, kUnsaved = 0xE04BF213;
constexpr uint32_t kOwnOptions = 170041000;  // since then the root node has its own keys

// The folders of the things that lines of earlier releases name by their kind
const std::map<int32_t, int> folders = {{2, 6},   {4, 9},   {8, 4},   {11, 11}, {13, 10}, {15, 7}, {17, 13},
                                        {18, 14}, {19, 15}, {20, 16}, {21, 3},  {22, 5},  {27, 12}};
}  // namespace

// The root stays the caller's and must outlive the request. ownRoot_ remains null, by which Keep
// tells such a request from a replayed one.
KVxMakePartReq::KVxMakePartReq(KVxSrvRootDPNode* root, const FileInfo& targetPart, const FileInfo& targetAssm,
                               GZxSceneDoc* targetPartDoc, GZxSceneDoc* targetAssmDoc, bool placeIntoAssm)
    : KVxMakePartReq() {
  root_ = root;
  part_ = {targetPart, targetPartDoc};
  assembly_ = {targetAssm, targetAssmDoc};
  placeIntoAssm_ = placeIntoAssm;
}

// The name is the prefix of the keys: "TargetPart" gives "TargetPartFileName",
// "TargetPartFilePath" and so on. The values pass through locals because a line fills variables,
// and FileInfo has only setters; when writing, the same values go back.
void KVxMakePartReq::TargetInputs(YLxLine& line, const std::wstring& name, Target& target) {
  FileInfo& file = target.file;
  std::wstring component = file.GetCompName(), folder = file.GetFileLocation(), start = file.GetFileTemplate();
  uint32_t structure = file.GetBomStructure();
  line((name + L"FileName").c_str(), component);
  if (line.IsByHand()) line.LeaveOthers();
  line((name + L"FilePath").c_str(), folder);
  line((name + L"Template").c_str(), start);
  line((name + L"BOM").c_str(), structure);
  file.SetCompName(component);
  file.SetFileLocation(folder);
  file.SetFileTemplate(start);
  file.SetBomStructure(structure);
}

void KVxMakePartReq::Inputs(YLxLine& line) {
  // The options of the root go into the same text as the fields below, and ReadRoot later picks
  // them out of the whole line.
  if (line.IsWriting() && !root_->Script(line.Text())) line.Try(Fail(kCannotMake, 273));
  if (!line.IsByHand() || line.Has(L"Source Part")) line(L"Source Part", source_);
  TargetInputs(line, L"TargetPart", part_);
  line(L"PlaceIntoTargetAssm", placeIntoAssm_);
  // When writing, a document is named only if it was given. One that _Execute made is left out, so
  // that a replay makes its own from the file fields.
  if (line.IsReading() || part_.isGiven) line.Kept([&] { line.Later(L"TargetPartDoc", part_.document); });
  TargetInputs(line, L"TargetAssm", assembly_);
  if (line.IsReading() || assembly_.isGiven) line.Kept([&] { line.Later(L"TargetAssmDoc", assembly_.document); });
  // Comes last, as it needs source_, and only if the fields could be read.
  if (line.IsReading() && line.Result().IsOk()) line.Try(ReadRoot(line.Given()));
}

HWxResult KVxMakePartReq::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  // Root and source have to be in place before the line is read, since Inputs works on both.
  ownRoot_ = std::make_unique<KVxSrvRootDPNode>();
  root_ = ownRoot_.get();
  source_ = UloRef<QNxPart>(document ? document->GetPrimaryDesignUnit() : nullptr);
  return YLxChildRequest::InitFromTranscript(document, line);
}

HWxResult KVxMakePartReq::ReadRoot(const std::wstring& line) {
  const GZxSceneDoc* document = source_ ? SVxDocUtil::DocumentOf(source_) : nullptr;
  const bool isSaved = document && !document->GetPathName().empty();
  // Initialize opens the source by its path, so one that was never saved can't serve. The source's
  // own fragment is a placeholder for the target until _Execute sets that of the new part.
  const bool hasSource = isSaved && root_->Initialize(document->GetPathName(), source_->GetFragment());
  // A replay from build 170040999 goes to ReadOlderRoot, one from 170041000 reads the root's own
  // keys.
  const bool isOlder = SVxUtil::GetTranscriptMgr()->GetReplayTranscriptBuildNumber() < kOwnOptions;
  const bool hasOptions = isOlder || root_->InitFromTranscript(line);  // help asks for them without a source
  if (document && !isSaved) (void)Fail(kUnsaved, 366);
  if (!hasSource) return Fail(kCannotMake, 367);
  if (isOlder) return ReadOlderRoot(line);
  return hasOptions ? HWxResult() : Fail(kCannotMake, 372);
}

// Translates the flat, numbered keys of older lines into calls on the root. The values are read
// and checked before most of them are set, and the entities follow at the end because they change
// the states set here.
HWxResult KVxMakePartReq::ReadOlderRoot(const std::wstring& line) {
  constexpr int32_t boolean = 0x2000, allSolids = 10;
  YLxLine keys(line);
  std::wstring scale;
  int32_t mirror = 0, operation = 0, solids = 0, transform = 0, count = 0;
  bool mergeFaces = false;
  root_->SetAssocDV(false, true);
  keys(L"Scale", scale);
  keys(L"Mirror Plane", mirror);
  keys(L"If MergeFaces", mergeFaces);
  keys(L"BooleanType", operation);
  keys(L"All Solids Derive Type", solids);
  keys(L"Transform Type", transform);
  if (transform != 0) {
    std::vector<double> matrix;
    keys(L"Transform", matrix);
    // Checked before the size, so that a matrix that couldn't be read is reported as such and not
    // as too short.
    HWX_TRY(keys.Result());
    // The matrix needs 16 numbers; further ones are ignored. With a transform type of 0 the root
    // keeps its identity matrix.
    if (matrix.size() < 16) return Fail(kCannotMake, 604);
    root_->SetTransformation(WrgMatrix3d(std::span<const double, 16>(matrix.data(), 16)), true, false);
  }
  keys(L"Derivable Vector Size", count);
  HWX_TRY(keys.Result());
  root_->SetTrnScale(scale);
  root_->SetMirrorPlane(mirror);
  root_->SetMergeFaces(mergeFaces);
  root_->SetBoolean(operation == boolean);
  root_->SetAllSolids(solids == allSolids);
  root_->SetCanDeriveNonSharedNodes(true);
  // Older lines list what is derived, so everything goes off first and each entity turns its own
  // part on. Done after the loop, this would wipe out the choice; with a count of 0 nothing is
  // chosen.
  root_->SetState(JUxBaseDerivedNode::E_Off, 0xF);
  // The keys count from 1: a size of 2 reads "Derivable Entity Node1" and "Derivable Entity
  // Node2".
  for (int32_t i = 1; i <= count; ++i) HWX_TRY(ReadOlderEntity(line, std::to_wstring(i)));
  return {};
}

// Turns on what one numbered entry names: a whole folder or a single body. An entry with a status
// other than 0 or 5 is no error and leaves its thing off.
HWxResult KVxMakePartReq::ReadOlderEntity(const std::wstring& line, const std::wstring& number) {
  enum EType : int32_t { kOneSolid = 1, kAllSolids = 10, kInterface = 14, kNothing = 25 };
  constexpr int32_t isOn = 0, isPartlyOn = 5;
  YLxLine keys(line);
  int32_t type = 0, status = 0;
  keys((L"Derivable Entity Type" + number).c_str(), type);
  keys((L"Derivable Entity Status" + number).c_str(), status);
  HWX_TRY(keys.Result());
  if (status != isOn && status != isPartlyOn) return {};

  const std::wstring key = L"Derivable Entity Node" + number;
  UloRef<QNxNode> node;
  if (type == kInterface) {
    HWxGUID id;
    keys(key.c_str(), id);
    auto* query = Ulo::InterfaceSet(source_)->Find<IFxQueryCompInterface>(HWxGuidForIFxQueryCompInterface());
    if (query) node = query->GetNode(QNxInterfaceId(id));
  } else {
    // The node belongs to the source, so the source's document is the active one for as long as
    // this object lives, which has to include the reading of the key.
    const TranscriptActiveDoc ofSource(SVxUtil::GetTranscriptMgr(), SVxDocUtil::DocumentOf(source_), true);
    keys.OrOther(key.c_str(), node);
    // The tree lists bodies, so an entry that names a feature stands for the body it puts out.
    if (const UloRef<QNxFeature> feature(node); feature) node = feature->GetOutputBody();
  }
  HWX_TRY(keys.Result());
  if (type == kNothing) return {};
  JUxBaseDerivedNode* derived;
  // The kind decides before the node does: 21 turns on folder 3, the solids, and 22 folder 5, the
  // surfaces, with all that they hold.
  if (const auto folder = folders.find(type); folder != folders.end()) {
    derived = root_->GetFolder(folder->second);
  } else if (!node && (type == kOneSolid || type == kAllSolids)) {
    // Without a node, both kinds mean all solids: 10 keeps each as its own body, 1 joins them.
    // This overrides what ReadOlderRoot set from "All Solids Derive Type".
    derived = root_->GetFolder(KVxSrvRootDPNode::E_Solids);
    root_->SetAllSolids(type == kAllSolids);
  } else {
    // An entry that is still without a node finds nothing here and fails below.
    derived = root_->FindSrcKeyOf(node, 0);
  }
  if (!derived) return Fail(kCannotMake, 603);
  // For a folder this includes its bodies. For a single body the folder stays off, so bodies that
  // the source gets later are not taken over.
  derived->SetState(JUxBaseDerivedNode::E_On, 0xF);
  return {};
}

HWxResult KVxMakePartReq::ValidateInputs(GZxSceneDoc*) {
  if (!UFRxDocument::IsSuitableUserName(part_.file.GetCompName())) return Fail(kBadName, 131);
  // The name of the assembly matters only if the part is to be placed, so an empty one is fine
  // otherwise.
  if (placeIntoAssm_ && !UFRxDocument::IsSuitableUserName(assembly_.file.GetCompName())) return Fail(kBadName, 136);
  return {};
}

// Keeps the new document open. What a replay makes goes when nobody needs it.
void KVxMakePartReq::Keep(GZxSceneDoc* document) const {
  if (!ownRoot_ && !document->DontDeleteMe()) document->IncrementDontDeleteMe();
}

// A document that was made for nothing gives its name back, and closes with those that nobody needs.
void KVxMakePartReq::Forget(Target& target) {
  // isGiven protects documents of the caller. The pointer is cleared below, so a second call does
  // nothing.
  if (target.isGiven || !target.document) return;
  if (target.document->DontDeleteMe()) target.document->DecrementDontDeleteMe();
  if (target.document->HasView()) target.document->RemoveView();
  target.document->ClearDocumentName();
  target.document = nullptr;
  SVxUtil::GetDocManager()->SetActiveDocument(SVxDocUtil::DocumentOf(source_));
}

HWxResult KVxMakePartReq::_Execute(GZxSceneDoc* document) {
  if (!root_ || !document) return Fail(kCannotMake, 151);
  source_ = UloRef<QNxPart>(document->GetPrimaryDesignUnit());
  // Has to be noted before the document of a new part is filled in below; afterwards a given and a
  // made one look alike to Forget and Inputs.
  part_.isGiven = part_.document != nullptr;
  const UloRef<QNxPart> part(part_.isGiven ? UloRef<QNxComponent>(part_.document->GetPrimaryDesignUnit())
                                           : KVxPushDeriveBaseReq::MakeEmptyComponent(part_.file));
  if (!part) return Fail(kCannotMake, part_.isGiven ? 161 : 153);
  if (!part_.isGiven) {
    part_.document = SVxDocUtil::DocumentOf(part);
    // Only a new part takes the BOM structure of the request; a given part keeps its own.
    UFRx::ComponentOf(part)->SetDefaultBOMStructure(part_.file.GetBomStructure());
  }
  Keep(part_.document);
  // The derive request gets nothing but the root, so the target has to be set there before it
  // runs.
  root_->SetTrgFragment(part->GetFragment());
  root_->SetSyncViewData(true);
  const SmartPtr<RQxDerivedPartRequest> derive = new RQxDerivedPartRequest(root_);
  if (!derive->Execute(part_.document).IsOk()) {
    Forget(part_);
    return Fail(kCannotMake, 197);
  }
  HWxResult placed = placeIntoAssm_ ? PlacePart(part) : HWxResult();
  if (placed.IsOk()) return placed;
  // The assembly goes first, as it may already hold an instance of the part.
  Forget(assembly_);
  Forget(part_);
  return placed;
}

// Finds or makes the assembly, inserts the part and updates. Each failure is returned to _Execute,
// which does the cleaning up, also when just the update at the end fails.
HWxResult KVxMakePartReq::PlacePart(const UloRef<QNxPart>& part) {
  assembly_.isGiven = assembly_.document != nullptr;
  const UloRef<QNxAssembly> assembly(
      assembly_.isGiven ? UloRef<QNxComponent>(assembly_.document->GetDesignUnit())
                        : KVxPushDeriveBaseReq::MakeEmptyComponent(assembly_.file, GZxDocManager::kAssemblyTemplate));
  if (!assembly) return Fail(kCannotMake, assembly_.isGiven ? 219 : 211);
  // Noted before anything below can fail, since Forget finds a new assembly only through this
  // pointer.
  if (!assembly_.isGiven) assembly_.document = SVxDocUtil::DocumentOf(assembly);
  Keep(assembly_.document);
  UloRef<QNxComponentInstance> instance;
  HWX_TRY(OQxAssmDoc::Insert(assembly, part, {}, instance));
  instance->SetGrounded(true);
  return assembly->UpdateComponent(false, nullptr);
}

// A folder of that name doesn't count as a file. What isn't found on disk as given is still looked
// up through UFRxDocument, so true doesn't promise a file at exactly this path.
bool KVxMakePartReq::IsFileExist(const std::wstring& path) {
  std::error_code ignored;
  return std::filesystem::is_regular_file(HWxPath::OnDisk(path), ignored) ||
         UFRxDocument::OpenExplicitlyOrFind(HWxPathLocation(HWxPath(path)), 0);
}

// Null for a path that can't be found, without trying to open it.
GZxSceneDoc* KVxMakePartReq::OpenPart(const std::wstring& path) {
  return IsFileExist(path) ? SVxUtil::GetDocManager()->OpenDocument(path) : nullptr;
}

// Goes from the file to its editing representation and on to that one's document; null as soon as
// a step yields nothing.
GZxSceneDoc* KVxMakePartReq::OpenAssm(const std::wstring& path) {
  const UFRxDocument* file = UFRxDocument::OpenExplicitlyOrFind(HWxPathLocation(HWxPath(path)), 1);
  const UFRxRep* shown = file ? file->Persist_EditingRep() : nullptr;
  return shown ? shown->SceneDoc(1) : nullptr;
}
