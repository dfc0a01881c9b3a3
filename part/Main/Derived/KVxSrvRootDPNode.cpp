/*
 * Builds the tree of what can be derived from a source part, carries the choice and its options to
 * and from a transcript line, and makes the empty document that receives the result. Initialize
 * has to succeed before the options are written or a choice is read, since both work on its
 * folders. The tree has two levels: folders by number, and the source's bodies below them. A
 * folder's own state stands for bodies that the source gets later, a child's state for a body that
 * exists now.
 */
#include "Main/Derived/KVxSrvRootDPNode.h"

#include <filesystem>

#include "gz/GZxOpenFileOptions.h"
#include "gz/GZxPreferences.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxSwitched.h"
#include "qn/body/QNxBody.h"
#include "qn/part/QNxPart.h"

namespace {
constexpr HWxSource Fail{"Main\\KVxSrvRootDPNode"};
constexpr uint32_t kNameIsTaken = 0xE04BF221, kGone = 0xE04BF03A, kNoNumber = 0xE04BF03C;
}  // namespace

void JUxBaseDerivedNode::SetState(std::uint16_t state, std::uint32_t kinds) {
  state_ = state;
  for (const auto& child : children_) child->SetState(state, kinds);
}

// The returned pointer stays valid while more children are added, because the vector moves the
// owning pointers and not the nodes.
JUxBaseDerivedNode* JUxBaseDerivedNode::Add(const UloRef<QNxNode>& source) {
  return children_.emplace_back(std::make_unique<JUxBaseDerivedNode>(source)).get();
}

bool KVxSrvRootDPNode::Initialize(const std::wstring& sourcePath, const UloRef<QNxFragment>& target) {
  GZxSceneDoc* document = SVxUtil::GetDocManager()->OpenDocument(sourcePath);
  source_ = UloRef<QNxPart>(document ? document->GetDesignUnit() : nullptr);
  target_ = target;
  if (!source_) return false;
  // One folder for each number from 3 to 16, empty ones too, since GetFolder finds them by
  // position. A second call would append another set, so a node is initialized once.
  for (int folder = E_Solids; folder <= E_LastFolder; ++folder) Add({});
  for (const UloRef<QNxBody>& body : source_->GetBodies()) {
    if (!body->IsNull()) GetFolder(body->GetType() == OWx::eSurface ? E_Surfaces : E_Solids)->Add(body);
  }
  return true;
}

// E_Solids is index 0, so 5 gives index 2, while 2 and 17 give null. Before Initialize there are
// no folders and every type gives null.
JUxBaseDerivedNode* KVxSrvRootDPNode::GetFolder(int type) const {
  const auto index = static_cast<std::size_t>(type - E_Solids);
  return type >= E_Solids && index < Children().size() ? Children()[index].get() : nullptr;
}

// Looks at the children of the folders only; a folder itself is never found.
JUxBaseDerivedNode* KVxSrvRootDPNode::FindSrcKeyOf(const UloRef<QNxNode>& node, int) const {
  for (const auto& folder : Children()) {
    for (const auto& child : folder->Children()) {
      if (child->GetSource() == node) return child.get();
    }
  }
  return nullptr;
}

WrgMatrix3d KVxSrvRootDPNode::GetPlace() const {
  WrgMatrix3d mirror;
  if (mirror_ == E_XY) mirror(2, 2) = -1;
  if (mirror_ == E_XZ) mirror(1, 1) = -1;
  if (mirror_ == E_YZ) mirror(0, 0) = -1;
  // The mirror acts first, then the placement: with E_XY and a shift of 10 along z, the point (1,
  // 2, 3) goes to (1, 2, -3) and then to (1, 2, 7).
  return matrix_ * mirror;
}

// One list of fields serves both directions, so what Script writes is what InitFromTranscript
// reads. The state of the tree is collected before the fields and applied after them, the latter
// only when reading.
void KVxSrvRootDPNode::Options(YLxLine& line) {
  if (line.IsByHand()) line.LeaveOthers();
  std::vector<UloRef<QNxNode>> off;
  std::vector<std::int32_t> closed;
  for (const EFolder type : {E_Solids, E_Surfaces}) {
    // The test for reading comes first because a line may be read while there are no folders.
    if (!line.IsReading() && !GetFolder(type)->IsOn()) closed.push_back(type);
  }
  for (const auto& folder : Children()) {
    for (const auto& child : folder->Children()) {
      if (!child->IsOn()) off.push_back(child->GetSource());
    }
  }
  line(L"Derive Scale", scale_);
  line(L"Derive Mirror", mirror_, "0 none, 1 XY, 2 XZ, 3 YZ plane");
  line(L"Derive Merge Faces", mergeFaces_, "of joined solids");
  line.Kept([&] { line(L"Derive Boolean", boolean_); });
  line(L"Derive All Solids", allSolids_, "true each for itself, false joined");
  line.CountsIf(!allSolids_, {L"Derive Merge Faces"}, L"Derive All Solids false");
  line(L"Derive Transform", matrix_);
  line(L"Derive Not", off, "bodies to leave out");
  line.IfAny(L"Derive No New", closed, "3 solids, 5 surfaces");  // that the source gets later
  if (!line.IsReading() || !line.Result().IsOk()) return;
  // Just the folder goes off, so the bodies it has now keep their own states. A number without a
  // folder, such as 20, is an error in a line written by hand and is passed over in others.
  for (const std::int32_t type : closed) {
    if (JUxBaseDerivedNode* folder = GetFolder(type)) folder->SetOwnState(E_Off);
    else if (line.IsByHand()) return line.Try(Fail(kNoNumber, 90, L"Derive No New = " + std::to_wstring(type)));
  }
  // A body that the source no longer has needs no leaving out, so it matters only in a line
  // written by hand.
  for (const UloRef<QNxNode>& node : off) {
    if (JUxBaseDerivedNode* key = FindSrcKeyOf(node)) key->SetState(E_Off, 0xF);
    else if (line.IsByHand()) return line.Try(Fail(kGone, 94, L"A body under Derive Not"));
  }
}

bool KVxSrvRootDPNode::Script(std::wstring& line) {
  YLxLine options;
  Options(options);
  line += options.Text();
  return options.Result().IsOk();
}

bool KVxSrvRootDPNode::InitFromTranscript(const std::wstring& line) {
  YLxLine options(line);
  Options(options);
  return options.Result().IsOk();
}

UloRef<QNxComponent> KVxPushDeriveBaseReq::MakeEmptyComponent(const FileInfo& file, const HWxGUID& kind) {
  GZxSketchPreferences& preferences = SVxUtil::GetPreferences()->GetSketchPreferences();
  constexpr auto noBaseSketch = GZxSketchPreferences::E_NoBaseSketch;
  // Stays in force until the function returns, so it has to stand before the calls of NewDocument.
  HWxSwitched withoutSketch(
      [&] { return preferences.IsFlagOn(noBaseSketch); },
      [&](bool on) { on ? preferences.SetFlag(noBaseSketch) : preferences.ClearFlag(noBaseSketch); }, true);
  GZxDocManager& documents = *SVxUtil::GetDocManager();
  std::wstring path = file.GetFileLocation();
  // The folder "C:\Parts" and the name "Lid" give "C:\Parts\Lid" and the template's extension. An
  // empty folder gets no separator, which would turn the name into a path from the root.
  if (!path.empty() && path.back() != L'\\' && path.back() != L'/') path += L'\\';
  GZxDocTemplate* docTemplate = documents.GetDocTemplate(kind);
  path += file.GetCompName() + docTemplate->GetExtension();
  std::error_code ignored;
  // An open document may have this path without being on disk yet, so both are asked. If the disk
  // can't be queried, the file counts as absent.
  if (documents.FindDocument(path) || std::filesystem::exists(HWxPath::OnDisk(path), ignored)) {
    const HWxResult told = Fail(kNameIsTaken, 98, path);  // saving the new part would overwrite the other
    return {};
  }
  GZxSceneDoc* document = file.GetFileTemplate().empty() ? documents.NewDocument(docTemplate)
                                                         : documents.NewDocument(docTemplate, file.GetFileTemplate());
  if (!document) return {};
  document->SetPathName(path);
  return UloRef<QNxComponent>(document->GetDesignUnit());
}
