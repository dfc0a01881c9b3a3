/*
 * Places a copy of a flat pattern sketch in the folded part and refreshes its position and
 * geometry in Compute. CreateCopiedSketch makes an empty copy with its mark, then has Compute fill
 * it. Compute takes the position from FindPlace and pairs source geometry with copied geometry in
 * geometries_, which CopyOf searches. The utilities find this link from either sketch; they also
 * look up the face that a sketch is aligned to and the sides of a sheet.
 */
#include "others/dy/DYxTransposeSketch.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxMatched.h"
#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxWorkGeometry.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"

ULO_REGISTER(DYxFPTransposeSketchConstraint)
ULO_REGISTER(DYxURCopySketchConstraint)

namespace {
// Marks a copy with what keeps it
class DYxCopiedSketchAttribute : public QNxValueAttribute<UloRef<QNxNode>> {
  QNX_VALUES(DYxCopiedSketchAttribute)
  const UloRef<QNxNode>& GetConstraint() const { return Get(); }
};
ULO_REGISTER(DYxCopiedSketchAttribute)

// A frame that the face carries with it.
WrgMatrix3d FrameOf(const ZOxFACE& face) {
  const ZOxEDGE edge = zox::get_all_edges(face).front();
  const WrgPoint3d origin = zox::edge_start_position(edge);
  // The edge lies in the plane of the face, so x is perpendicular to the normal and z.cross(x)
  // completes a right-handed frame. The folded and the flat face must list corresponding edges
  // first, or their frames don't match.
  const WrgVector3d z = zox::plane_normal(face), x = (zox::edge_mid_position(edge) - origin).normal();
  return {origin, x, z.cross(x), z};
}
}  // namespace

bool DYxFPTransposeSketchConstraint::FindPlace(WrgMatrix3d& place) const {
  const UloRef<QNxMatchedFace> start = flatPattern_.Get() ? flatPattern_->GetStartFace() : nullptr;
  const UloRef<QNxPart> flat(GetFragment()->GetContainer());
  const UloRef<QNxBody> sheet = flat ? flat->GetStoredSolidBody() : nullptr;
  const ZOxFACE folded = start ? start->GetFace() : ZOxFACE();
  // The start face and its counterpart in the flat body carry the same name, which is how the
  // second is found.
  const ZOxFACE laid(
      ZOxENTITY::Named(sheet ? sheet->GetModelerBody() : ZOxBODY(), zox::EntityKind::Face, folded.Name()));
  if (!zox::is_PlanarFace(folded) || !zox::is_PlanarFace(laid)) return false;
  // Leads from the flat pattern to the folded part. With equal axes, a flat origin of (10,0,0) and
  // a folded one of (0,0,5), the point (12,0,0) becomes (2,0,0) in the frame and ends at (2,0,5).
  place = FrameOf(folded) * FrameOf(laid).inverse();
  return true;
}

bool DYxFPTransposeSketchConstraint::CreateCopiedSketch(const UloRef<QNxPlanarSketch>& source, QNxNodeSet& created) {
  WrgMatrix3d place;
  // Tested before anything is made, so that a failure here leaves no half-made sketch behind.
  if (!source || !FindPlace(place)) return false;
  const UloRef<QNxFragment> folded = flatPattern_->GetFragment();
  copy_ = QNx::Make<QNxPlanarSketch>(folded, QNx::Make<QNxTransform>(folded));
  copy_->SetFlag(QNxSketch::kFlatPatternCopy);
  // The mark leads from the copy back to this constraint; FindConstraint looks for it first.
  Ulo::New<DYxCopiedSketchAttribute>(Ulo::SegmentOf(folded), UloRef<QNxObject>(copy_.Get()), UloRef<QNxNode>(this));
  source_ = source;
  DependOn(source);
  if (!Compute(nullptr).IsOk()) return false;
  QNxBrowserUtil::MakeBrowserVisible(copy_.Get(), nullptr, nullptr, QNxBrowserUtil::eAfter);
  created.Add(copy_.Get());
  return true;
}

void DYxFPTransposeSketchConstraint::RemoveCopiedSketch() {
  // The sketch itself stays in the folded part. Once copy_ is null, Compute returns early and no
  // longer changes it.
  if (const UloRef<QNxPlanarSketch> copy = copy_.Get()) {
    copy->ClearFlag(QNxSketch::kFlatPatternCopy);
    copy->DeleteAttribute(copy->FindAttribute<DYxCopiedSketchAttribute>());
  }
  copy_ = nullptr;
}

template <class T>
UloRef<T> DYxFPTransposeSketchConstraint::CopyOf(const UloRef<T>& geometry) const {
  for (const auto& [source, copy] : geometries_) {
    if (source == geometry) return UloRef<T>(copy);
  }
  // Null tells Compute that the geometry has no copy yet.
  return {};
}

DYxFPTransposeSketchConstraint::Geometry DYxFPTransposeSketchConstraint::MakeCopy(const Geometry& geometry) const {
  UloSegment* segment = Ulo::SegmentOf(copy_.Get());
  const UloRef<QNxPoint2> point(geometry);
  const UloRef<QNxLine2> line(geometry);
  const UloRef<QNxArc2> arc(geometry);
  const UloRef<QNxRigidSetInstance2> block(geometry);
  if (point) return Ulo::New<QNxPoint2>(segment, copy_, point->GetPosition());
  // The end points are looked up among the copies, so the source must list points before the lines
  // and arcs that use them.
  if (line) return Ulo::New<QNxLine2>(segment, copy_, CopyOf(line->GetStartPoint()), CopyOf(line->GetEndPoint()));
  if (arc) {
    return Ulo::New<QNxArc2>(segment, copy_, CopyOf(arc->GetCenter()), arc->GetRadius(), CopyOf(arc->GetStartPoint()),
                             CopyOf(arc->GetEndPoint()));
  }
  // Other kinds of geometry get no copy. Compute doesn't record them and asks again the next time.
  return {};
}

HWxResult DYxFPTransposeSketchConstraint::Compute(QNxComputeContext*) {
  WrgMatrix3d place;
  if (!source_.Get() || !copy_.Get() || !FindPlace(place)) return {};
  copy_->GetTransform()->SetTransform(place * source_->GetTransform()->GetTransform());
  // Runs backwards because erasing moves the later pairs down: without pair 2 of 5, pairs 0 and 1
  // keep their index. A pair that lost only its copy goes too, and the loop below copies its
  // source anew.
  for (size_t i = geometries_.size(); i-- > 0;) {
    const auto [source, copy] = geometries_.Get()[i];
    if (source && copy) continue;
    Ulo::Delete(copy);
    geometries_.Erase(i);
  }
  for (const Geometry& geometry : source_->GetGeometries()) {
    const Geometry copy = CopyOf(geometry);
    if (!copy) {
      if (const Geometry made = MakeCopy(geometry)) geometries_.Append({geometry, made});
    } else if (const UloRef<QNxPoint2> point(copy); point) {
      point->SetPosition(UloRef<QNxPoint2>(geometry)->GetPosition());
    } else if (const UloRef<QNxArc2> arc(copy); arc) {
      arc->SetRadius(UloRef<QNxArc2>(geometry)->GetRadius());
    }
  }
  copy_->MarkEdited(true);
  return {};
}

UloRef<DYxURCopySketchConstraint> DYxURCopySketchConstraint::Find(const UloRef<QNxPlanarSketch>& copy) {
  for (const UloRef<QNxNode>& input : copy->Inputs()) {
    if (const UloRef<DYxURCopySketchConstraint> constraint(input); constraint) return constraint;
  }
  return {};
}

UloRef<DYxFPTransposeSketchConstraint> DYxTransposeSketchUtil::FindConstraint(const UloRef<QNxPlanarSketch>& sketch) {
  if (!sketch) return {};
  if (const auto known = sketch->FindAttribute<DYxCopiedSketchAttribute>()) {
    return UloRef<DYxFPTransposeSketchConstraint>(known->GetConstraint());
  }
  for (const UloRef<QNxNode>& user : sketch->Users()) {
    if (const UloRef<DYxFPTransposeSketchConstraint> constraint(user); constraint) return constraint;
  }
  return {};
}

UloRef<QNxPlanarSketch> DYxTransposeSketchUtil::GetCopiedSketch(const UloRef<QNxPlanarSketch>& source) {
  const auto constraint = FindConstraint(source);
  // FindConstraint also answers for the copy; the comparison makes sure that only the source gets
  // a result.
  return constraint && constraint->GetSourceSketch() == source ? constraint->GetCopiedSketch() : nullptr;
}

ZOxFACE DYxTransposeSketchUtil::GetSketchAlignerFace(const UloRef<QNxPlanarSketch>& sketch) {
  // Follows the inputs backwards, from the transform over the aligner and its plane to the face
  // that defines the plane. The first face found wins.
  for (const UloRef<QNxNode>& input : sketch->GetTransform()->Inputs()) {
    const UloRef<QNxFaceAligner> aligner(input);
    const UloRef<QNxPlane> plane = aligner ? aligner->GetPlane() : nullptr;
    for (const UloRef<QNxNode>& driver : plane ? plane->Inputs() : QNxNodes()) {
      if (const UloRef<QNxFacePlaneId> id(driver); id) return ZOxFACE(id->GetEntity());
    }
  }
  return {};
}

bool DYxTransposeSketchUtil::IsSketchFaceDeformed(const UloRef<QNxPlanarSketch>& sketch) {
  return !zox::is_PlanarFace(GetSketchAlignerFace(sketch));
}

std::vector<ZOxFACE> DYxTransposeSketchUtil::GetSides(const ZOxBODY& sheet) {
  std::vector<ZOxFACE> faces = zox::get_all_faces(sheet), marked;
  for (const ZOxFACE& face : faces) {
    if (zox::get_mark(face, zox::Mark::FlatPatternFront) || zox::get_mark(face, zox::Mark::FlatPatternBack)) {
      marked.push_back(face);
    }
  }
  // Marks take precedence over size: marked faces are returned whatever their area or form.
  if (!marked.empty()) return marked;
  std::erase_if(faces, [](const ZOxFACE& face) { return !zox::is_PlanarFace(face); });
  double largest = 0;
  for (const ZOxFACE& face : faces) largest = std::max(largest, zox::face_area(face));
  // Both sides of a sheet can differ by rounding, hence the relative tolerance. With a largest
  // area of 100, faces from 99.9999 upwards stay.
  std::erase_if(faces, [=](const ZOxFACE& face) { return zox::face_area(face) < largest * (1 - 1e-6); });
  return faces;
}
