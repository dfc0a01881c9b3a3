/*
 * Holds the inputs of a thread feature and passes them to and from keyed lines and stored states.
 * The chosen thread is kept as a copy in thread_, on which SetThreadInfo stamps the handedness and
 * the depth marker, so rightHanded_ and postVintorDepth_ must be right before it is called.
 * fullLength_ decides whether edges, length, offset and flip matter. Faces have to be in place
 * before edges, since AddEdge derives the direction from both.
 */
#include "Request/Thread/ThreadData.h"

#include <algorithm>
#include <limits>

#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxFormat.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/units/QNxUnitUtil.h"
#include "yl/feature/YLxThreadDataUtil.h"
#include "zo/details/Thread.h"

using namespace QNxThreadState;

namespace {
constexpr HWxSource Fail{"Request/ThreadRequest"};
constexpr uint32_t kCannotCreate = 0xE04B6347, kCannotEdit = 0xE04B634A;
// Keys compares this with the build number of a replayed transcript; the birthday below is
// compared with that of a stored feature in States.
constexpr std::uint32_t kFirstBuildWithVintorDepth = 150112000;
constexpr int kFirstBirthdayWithVintor = 49;

// Along the axis from the edge into the faces; nothing when they are not round or the edge shows no direction.
std::optional<WrgVector3d> DirectionFrom(const ZOxEDGE& edge, const std::vector<ZOxFACE>& faces) {
  if (faces.empty() || !faces.front() || !edge) return {};
  // A failure of LayThread is an ordinary answer here, meaning no direction, so its messages are
  // kept from the user.
  const HWxResultSuspendUserMessages quiet;
  const zox::ThreadStart start{{edge.Topology(), edge.Index()}, 0, std::numeric_limits<double>::infinity()};
  const std::uint32_t face = faces.front().Index();
  std::vector<zox::ThreadedFace> threaded;
  if (!zox::LayThread(*faces.front().Topology(), {&face, 1}, &start, threaded).IsOk()) return {};
  return threaded.front().direction;
}
}  // namespace

void ThreadData::AddFace(const ZOxFACE& face) {
  if (!face) return;
  const SmartPtr<GZxSelection> selection = Picks::Of(GetContainingPart(), face);
  if (!AlreadySelected(selection)) GetFaceSelSet()->Add(selection);
}

void ThreadData::AddEdge(const ZOxEDGE& edge) {
  if (!edge) return;
  const SmartPtr<GZxSelection> selection = Picks::Of(GetContainingPart(), edge);
  // A partial thread has a single reference edge, so a new one replaces the old; with full length,
  // edges accumulate.
  if (!fullLength_) edges_.Clear();
  if (!GetEdgeSelSet()->Contains(selection)) GetEdgeSelSet()->Add(selection);
  if (fullLength_) return;
  std::vector<ZOxFACE> faces;
  GetAllFaces(faces);
  // If no direction can be found, the previous one stays.
  direction_ = DirectionFrom(edge, faces).value_or(direction_);
}

void ThreadData::GetAllFaces(std::vector<ZOxFACE>& faces) const {
  PickList picks = faces_;
  const GZxSceneDoc* document = SVxDocUtil::GetActiveDocument();
  // Without picked faces the document's preview stands in. It goes into a fresh list, so faces_
  // does not take it over.
  if (GetFaceSelSet()->IsEmpty() && document && document->GetPreviewSelectionSet()) {
    picks = PickList(zox::EntityKind::Face);
    picks.GetSelectionSet()->SetSelections(*document->GetPreviewSelectionSet());
  }
  for (const ZOxENTITY& face : picks.Entities()) faces.emplace_back(face);
}

void ThreadData::GetAllEdges(std::vector<ZOxEDGE>& edges) const {
  for (const ZOxENTITY& edge : edges_.Entities()) edges.emplace_back(edge);
}

void ThreadData::RemoveSelectionSets() {
  faces_.Clear();
  edges_.Clear();
}

void ThreadData::Reset() {
  SetFeature(nullptr);
  SetPartNode(nullptr);
  RemoveSelectionSets();
  confirmed_ = editing_ = facesChanged_ = tableFailed_ = internal_ = false;
  fullLength_ = display_ = rightHanded_ = true;
  // The flags above must be reset first: internal_ and editing_ filter this list, and rightHanded_
  // is applied to the entry chosen. If nothing fits, thread_ stays as it was.
  const std::vector<const XTxThreadInfo*> entries = GetSpreadSheetData();
  if (!entries.empty()) SetThreadInfo(entries.front());
}

void ThreadData::SetThreadDepthValue(double length) { length_ = HWx::FormatString16(L"%g", std::abs(length)); }
void ThreadData::SetThreadOffsetValue(double offset) { offset_ = HWx::FormatString16(L"%g", std::abs(offset)); }

void ThreadData::SetThreadInfo(const XTxThreadInfo* thread) {
  // Returning here also protects a caller that passes the model's own entry, which the reset below
  // would destroy before it is copied.
  if (thread == GetThreadInfo()) return;
  thread_.reset();
  if (!thread) return;
  thread_ = *thread;
  thread_->Set(XTxThreadInfo::kPostVintorRadialDepth, postVintorDepth_);
  if (!rightHanded_) thread_->Set(XTxThreadInfo::E_LeftHanded, true);  // the table has only right-handed ones
}

// Without a thread the choice is only remembered, and SetThreadInfo applies it to the next one.
void ThreadData::SetThreadHandedness(bool right) {
  rightHanded_ = right;
  if (thread_) thread_->Set(XTxThreadInfo::E_LeftHanded, !right);
}

ThreadDisplayInfo ThreadData::GetThreadDisplayInfo() const {
  if (!thread_) return {};
  return {thread_->calculateAxialPitch(), thread_->calculateRadialDepth()};
}

void ThreadData::SetThreadInfoOnThreadData(const XTxThreadInfo& thread) {
  rightHanded_ = thread.isRightHanded();
  fullLength_ = thread.isFullLength();
  internal_ = thread.isInternal();
}

std::vector<const XTxThreadInfo*> ThreadData::GetSpreadSheetData() const {
  std::vector<const XTxThreadInfo*> fitting;
  for (const XTxThreadInfo& entry : YLxThreadDataUtil::GetThreadData()) {
    // Tapered pipe threads are offered for both kinds of face; others must match internal_. The
    // pointers lead to the entries themselves, not to copies, and the thread in unknown_ joins
    // them only while editing.
    if (entry.isNPTThread() || entry.isInternal() == internal_) fitting.push_back(&entry);
  }
  if (editing_ && unknown_) fitting.push_back(&*unknown_);
  return fitting;
}

const XTxThreadInfo* ThreadData::findEquivalentThreadInfo(const XTxThreadInfo& thread) const {
  const std::vector<const XTxThreadInfo*> entries = GetSpreadSheetData();
  const auto found = std::ranges::find_if(entries, [&](const auto* entry) { return entry->IsEquivalent(thread); });
  return found == entries.end() ? nullptr : *found;
}

std::vector<std::size_t> ThreadData::GetFamilyParameters() const { return {kLength, kOffset}; }

void ThreadData::Keys(YLxLine& line, bool creates) {
  // A replayed creation takes the depth marker from the transcript's build, as there is no feature
  // yet. An edit first loads the feature's thread, so that the lines start from it.
  if (line.IsReading() && creates) {
    postVintorDepth_ = SVxUtil::GetTranscriptMgr()->GetReplayTranscriptBuildNumber() >= kFirstBuildWithVintorDepth;
  } else if (line.IsReading() && GetFeature()) {
    ReadThread(GetFeature());
  }
  line(L"Faces", faces_);
  line(L"Full Length", fullLength_);
  line(L"Display in Model", display_);
  fullLength_ ? line.Usual(L"Length", length_) : line(L"Length", length_);
  line.Usual(L"Offset", offset_);
  if (!fullLength_) line(L"Reference Edges", edges_);
  line.Usual(L"Flip", reverse_);
  line.CountsIf(!fullLength_, {L"Length", L"Offset", L"Flip"}, L"Full Length false");
  XTxThreadInfo thread = thread_.value_or(XTxThreadInfo());
  bool isAnsi = thread.isAnsiThread();
  line(L"ThreadInfo Type", isAnsi, "true parallel, false tapered pipe thread");
  if (line.IsReading()) {  // the rest is known by these
    // Starting from an empty entry drops what an earlier thread left behind; only designation,
    // class and kind are carried over before Pass.
    XTxThreadInfo named{.designation = thread.designation, .threadClass = thread.threadClass};
    named.kind = isAnsi ? XTxThreadInfo::E_Ansi : XTxThreadInfo::E_Npt;
    thread = named;
  }
  YLxThreadDataUtil::Pass(line, thread);
  if (line.IsReading()) {
    // Handedness comes first because SetThreadInfo copies the entry and then marks it as
    // left-handed from rightHanded_.
    SetThreadHandedness(thread.isRightHanded());
    SetThreadInfo(&thread);
  }
  line.Later(L"Blank Body", body_);
}

void ThreadData::ReadThread(const UloRef<QNxFeature>& feature) {
  const auto attribute = feature->FindAttribute<QNxThreadAttribute>();
  if (!attribute) return;
  // Both this marker and the flags are taken over before SetThreadInfo, which stamps them on its
  // copy. A feature without the attribute has left everything unchanged by now.
  postVintorDepth_ = attribute->GetThreadInfo().Has(XTxThreadInfo::kPostVintorRadialDepth);
  SetThreadInfoOnThreadData(attribute->GetThreadInfo());
  SetThreadInfo(&attribute->GetThreadInfo());
}

// A new thread does without a parameter whose expression is not valid. Those of a whole face are not offered.
void ThreadData::Length(FeatureStates& states, std::size_t position, std::wstring& text) {
  UloRef<QNxReal> parameter = states.Feature()->State<QNxReal>(position);
  if (states.IsReading()) {
    if (parameter) parameter->GetDisplayValue(states.Document()->GetUnitMgr(), text);
    return;
  }
  const QNxUnitContext context(states.Document()->GetUnitMgr());
  const QNxUnitComplex unit = QNxUnitComplex::Of(QNxUnitMeter().Dimension(), context.System());
  double value;
  // Only creation gives up quietly; on an edit an invalid expression goes on to SetParameter,
  // whose failure is reported.
  if (states.IsCreating() && !QNxUnitUtil::EqnIsDouble(text, value, context, states.Fragment(), unit)) return;
  if (!states.SetParameter(text, QNxUnitMeter(), parameter).IsOk()) {
    return states.Try(Fail(states.IsCreating() ? kCannotCreate : kCannotEdit, 168));
  }
  parameter->SetInternalParameter(fullLength_);
  states.Set(position, parameter);
}

void ThreadData::States(FeatureStates& states) {
  if (states.IsReading()) {
    // A birthday of 48 counts as before the change, 49 as after it.
    preVintor_ = states.Feature()->GetBirthday() < kFirstBirthdayWithVintor;
    ReadThread(states.Feature());
  } else if (thread_) {
    QNxThreadAttribute::make(states.Feature(), *thread_);
  }
  states.Faces(kFaces, faces_);
  states.Value<QNxBool>(kFullLength, fullLength_);
  states.Value<QNxBool>(kDisplay, display_);
  Length(states, kLength, length_);
  Length(states, kOffset, offset_);
  // Lets a full-length thread pass an empty list to Edges while edges_ stays untouched.
  PickList none(zox::EntityKind::Edge);
  states.Edges(kEdges, fullLength_ ? none : edges_);
  states.Value<QNxBool>(kFlip, reverse_);
  if (states.IsReading()) {
    // Works on a copy because AddEdge clears edges_ for a partial thread. Adding the edges again
    // sets direction_, which needs the faces read above.
    std::vector<ZOxEDGE> edges;
    GetAllEdges(edges);
    for (const ZOxEDGE& edge : edges) AddEdge(edge);
  } else if (const auto faces = states.Feature()->State<QNxFaceSet>(kFaces); faces && !faces->IsNull()) {
    // The body is the input body of the first matched face; front() relies on the set not being
    // empty.
    body_ = faces->MembersOf<QNxMatchedEntity>().front()->GetInputBody();
  }
  states.Body(kBody, body_);
  states.Dimensions(kDimensions, fullLength_ ? std::vector<std::size_t>() : GetFamilyParameters());
  // Registration waits for success, since the face set is used below without a test for null.
  if (!states.IsCreating() || !states.Result().IsOk()) return;
  const auto faces = states.Feature()->State<QNxFaceSet>(kFaces);
  states.Register(faces);
  states.Register(faces->GetCollector());
  states.Register({kFullLength, kDisplay, kLength, kOffset, kEdges, kFlip});
}
