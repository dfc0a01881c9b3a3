#include "Request/ReplaceFace/ReplaceFaceRequest.h"

#include "qn/feature/QNxFeatureKinds.h"
#include "yl/feature/StatePicks.h"

namespace {
constexpr HWxSource Fail{"Request\\ReplaceFaceRequest"};
constexpr uint32_t kNoPart = 0xE04B638C, kCannotReplace = 0xE04B639E, kCannotEdit = 0xE04B63A0;
}  // namespace

constexpr RequestFamily kFamily{
    .fail = Fail, .kind = QNxReplaceFace::g_guid, .featureKey = L"Replace Face Feature", .tellsOfEdit = false};
const RequestFacts RQxReplaceFaceCreateRequest::facts{
    kFamily, L"Create Replace Face", 0x604B6255, {kCannotReplace, 162}, {kNoPart, 482}, {kCannotReplace, 315}};
const RequestFacts RQxReplaceFaceEditRequest::facts{
    kFamily, L"Edit Replace Face", 0x604B6257, {kCannotEdit, 1345}, {kNoPart, 885}, {kCannotEdit, 1159}};
const RequestFacts RQxReplaceFaceQueryRequest::facts{
    kFamily, L"Query Replace Face", 0x604B6256, {kCannotEdit, 1345}, {kNoPart, 885}};

int RQxReplaceFaceQueryRequest::transfer_faces_from_face_set_to_zox_faces(const UloRef<QNxFaceSet>& set,
                                                                          std::vector<ZOxFACE>& faces) const {
  std::vector<ZOxENTITY> found;
  for (const UloRef<QNxFace>& face : set ? set->GetFaces() : std::vector<UloRef<QNxFace>>()) {
    Picks::Append(face, found);
  }
  faces.clear();
  for (const ZOxENTITY& face : found) faces.emplace_back(face);
  return 1;
}

int RQxReplaceFaceQueryRequest::transfer_planes_from_plane_set_to_qnx_planes(
    const UloRef<QNxPlaneSet>& set, std::vector<UloRef<QNxPlane>>& planes) const {
  planes = set ? set->GetPlanes() : std::vector<UloRef<QNxPlane>>();
  return 1;
}

// A replayed line has nobody who asks.
HWxResult RQxReplaceFaceQueryRequest::_Execute(GZxSceneDoc* document) {
  return data_ && feature_ ? FeatureReadRequest::_Execute(document) : HWxResult();
}
