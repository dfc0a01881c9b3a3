/*
 * Reads from a source document what a derived part takes over. The constructor finds the source
 * component and checks its kind, then Take() fills a list with copied shapes, each with a key that
 * identifies it and a place: the chosen bodies of a part, or the shown bodies of an assembly's
 * parts, some replaced by boxes. Separately, ShapeOf() condenses the state of the sources into one
 * number, working from open documents or files. The remaining methods tell why a body with a known
 * key can no longer be found, and which parameters came through a link.
 */
#include "Main/Derived/DerivedSource.h"

#include <algorithm>
#include <bit>
#include <map>
#include <set>

#include "gz/GZxDocManager.h"
#include "gz/GZxRenderingStyle.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxResultMessageParent.h"
#include "others/oq/OQxAssmDoc.h"
#include "others/ufr/UFRx.h"
#include "others/ufr/UFRxShape.h"
#include "others/xt/XTxFFColorUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/node/QNxAtEnd.h"
#include "qn/node/QNxLostIds.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxReal.h"
#include "yl/browser/YLxDesignViewUtil.h"
#include "zo/body/Measure.h"
#include "zo/cut/Operations.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"
#include "zo/stored/Fingerprint.h"

namespace {
constexpr uint32_t kIncomplete = 0xA04BF291;

// Gives an empty path for a missing or unresolved file reference.
std::wstring PathOf(const UloRef<UFRxInstance>& file) {
  return file && !file->Unresolved() ? file->PathLoc().DocPath() : std::wstring();
}

// Omission wins over everything else. If the kinds include just solids, surface 12 is still wanted
// when it is listed as taken, while solid 7 is not when it is listed as omitted.
bool IsWanted(const QNxDerivedSourceAttribute& chosen, const UloRef<QNxBody>& body) {
  const auto contains = [&](const std::vector<uint32_t>& ids) {
    return std::ranges::find(ids, body->GetNodeId()) != ids.end();
  };
  const bool isSurface = body->GetType() == OWx::eSurface;
  const uint32_t kind = isSurface ? QNxDerivedSourceAttribute::kSurfaces : QNxDerivedSourceAttribute::kSolids;
  return !contains(chosen.GetOmitted()) && ((chosen.GetKinds() & kind) || contains(chosen.GetTaken()));
}

// Their pictures stay in the source.
zox::TopologyPtr WithoutDecals(const zox::TopologyPtr& shape) {
  // Works on a separate set of marks. If no decal was removed, the given shape is returned
  // unchanged and no new one is made.
  zox::Marks marks = shape->GetMarks();
  return marks.RemoveAll(zox::Mark::Decal) ? shape->WithMarks(std::move(marks)) : shape;
}

// Works on a copy in the scratch partition, so the source body is left as it is. Colours are
// carried over in a step of their own, before the topology is taken from the copy.
HWxResult Read(const UloRef<QNxBody>& body, SourceBody& read) {
  const ZOxBODY shape = body->GetModelerBody();
  ZOxBODY colored;
  HWX_TRY(zox::copy_body(shape, colored, ZOxScratchPartition::GetScratchPartition()));
  XTxFFColorUtil::CopyColors(shape, colored);
  // The key is just the node id at first, which is enough for a part. PutAt() replaces it for
  // bodies in an assembly.
  read = {body,
          {body->GetNodeId()},
          body->GetType(),
          {},
          WithoutDecals(colored.Topology()),
          YLxDesignViewUtil::GetShownColor(body)};
  return {};
}

HWxResult ReadAll(const UloRef<QNxPart>& part, std::vector<SourceBody>& bodies) {
  const QNxAtEnd whole(part->GetFragment());
  for (const UloRef<QNxBody>& body : part->GetBodies()) {
    // The entry is appended before it is read, so after a failure the list ends with an empty one.
    // Callers must give up the list on an error.
    if (body->GetModelerBody() && YLxDesignViewUtil::IsShown(body)) HWX_TRY(Read(body, bodies.emplace_back()));
  }
  return {};
}

// A box in the place of all bodies. What is flat has none, and stays as it is.
HWxResult BecomeBox(const BBox& box, std::vector<SourceBody>& bodies) {
  constexpr zox::FeatureName kBox = 0x426F78;
  const WrgVector3d size = box.Max() - box.Min();
  // A flat surface of 10 by 5 by 0 has a smallest extent of 0, below the tolerance, so its bodies
  // stay and isBox remains unset. Callers test that flag to learn which case occurred.
  if (bodies.empty() || std::min({size.x, size.y, size.z}) < zox::get_resabs()) return {};
  // The first entry is reused for the box and keeps its source and colour unless the caller
  // changes them.
  bodies.resize(1);
  bodies[0].isBox = true;
  bodies[0].type = OWx::eSolid;
  // The last argument is the middle of the box: a minimum of (0, 0, 0) and a size of (4, 2, 6)
  // give (2, 1, 3).
  return zox::MakeCuboid(kBox, size.x, size.y, size.z, bodies[0].shape, box.Min() + size / 2);
}

// The box is measured in the part's own coordinates, so one result serves wherever the part is
// placed.
HWxResult ReadBox(const UloRef<QNxPart>& part, std::vector<SourceBody>& bodies) {
  HWX_TRY(ReadAll(part, bodies));
  BBox box;
  for (const SourceBody& body : bodies) box.AddBox(zox::BoxOf(*body.shape));
  return BecomeBox(box, bodies);
}

// A node id alone would be ambiguous if a part stands at several places, so the instance path goes
// in front. Body 21 below instances 3 and 8 gets the key 3, 8, 21; a box there ends in kSeveral
// instead.
void PutAt(const QNxPassiveOccPath& path, const WrgMatrix3d& place, SourceBody& body) {
  body.key = path.Instances();
  body.key.push_back(body.isBox ? DerivedSource::kSeveral : body.source->GetNodeId());
  body.place = place;
}

// Descends into subassemblies. The set names a file once, however many instances use it.
void FindMissing(const UloRef<QNxAssembly>& assembly, std::set<std::wstring>& files) {
  for (const UloRef<QNxComponentInstance>& instance : assembly->GetInstances()) {
    const UloRef<QNxComponent> component = instance->GetComponent();
    if (const UloRef<QNxAssembly> inner(component); inner) FindMissing(inner, files);
    // The definition still knows its file when the component is missing, so the name is taken from
    // there.
    if (!component)
      files.insert(UFRx::FileNameAndExt(instance->GetComponentDef()->GetUFRxInstance()->PathLoc().DocPath()));
  }
}

void WarnOfMissing(const UloRef<QNxAssembly>& assembly) {
  std::set<std::wstring> files;
  FindMissing(assembly, files);
  std::wstring names;
  for (const std::wstring& file : files) names += (names.empty() ? L"" : L", ") + file;
  // The result is dropped on purpose: this is a warning, and the parts that are there are still
  // taken.
  if (!files.empty()) (void)HWxWarning(kIncomplete, {names});
}

// Open documents are asked first, because they may hold changes that the file does not have yet.
// The file is read only if neither an assembly nor a part is found open.
UFRxShape ShapeAt(const std::wstring& path) {
  GZxSceneDoc* document = SVxUtil::GetDocManager()->FindDocument(path);
  if (const auto* assembly = dynamic_cast<OQxAssmDoc*>(document)) return assembly->GetShape();
  const UloRef<QNxPart> part(document ? document->GetPrimaryDesignUnit() : nullptr);
  return part ? DerivedSource::ShapeOfPart(part) : UFRxShape::InFile(path);
}
}  // namespace

DerivedSource::DerivedSource(const QNxDerivedCollector& link) : link_(link), document_(PathOf(FileOf(link))) {
  const UloRef<QNxComponentDef> definition = link.GetCompDef();
  // On a mismatch component_ stays empty, just as when nothing was found.
  const UloRef<QNxComponent> found = definition ? definition->GetComponent() : nullptr;
  // An assembly may stand where a part was, and the other way round.
  if (static_cast<bool>(UloRef<QNxAssembly>(found)) == link.IsShrinkwrap()) component_ = found;
}

bool DerivedSource::IsThere(const QNxDerivedCollector& link) { return ShapeAt(PathOf(FileOf(link))).isRead; }

UloRef<UFRxInstance> DerivedSource::FileOf(const QNxDerivedCollector& link) {
  const UloRef<QNxComponentDef> definition = link.GetCompDef();
  return definition ? definition->GetUFRxInstance() : nullptr;
}

// Requires that the constructor found a component of the right kind, since the part is used
// without a test.
HWxResult DerivedSource::Take(std::vector<SourceBody>& bodies) const {
  if (const UloRef<QNxAssembly> assembly(component_); assembly) return TakeParts(assembly, bodies);
  const UloRef<QNxDerivedSourceAttribute> chosen = link_.FindAttribute<QNxDerivedSourceAttribute>();
  const UloRef<QNxTransform> transform = link_.GetDerivedCopier()->GetTransform();
  // Where a scaler drives the transform, the bodies get a default matrix, so that the transform is
  // not put into their place as well.
  const WrgMatrix3d place = QNxDerivedScaler::Drives(transform) ? WrgMatrix3d() : transform->GetTransform();
  const UloRef<QNxPart> part(component_);
  const QNxAtEnd whole(part->GetFragment());
  for (const UloRef<QNxBody>& body : part->GetBodies()) {
    // Unlike with assemblies, visibility plays no part here: the stored choice alone decides among
    // the bodies that have a shape.
    if (!body->GetModelerBody() || !IsWanted(*chosen, body)) continue;
    HWX_TRY(Read(body, bodies.emplace_back()));
    bodies.back().place = place;
  }
  return {};
}

// Takes the bodies of all parts. Each is read once, so that those of a part at several places share one shape.
HWxResult DerivedSource::TakeParts(const UloRef<QNxAssembly>& assembly, std::vector<SourceBody>& bodies) const {
  const ShrinkWrapOptions& options = link_.FindAttribute<KVxShrinkWrapAttribute>()->GetOptions();
  const WrgMatrix3d outer = link_.GetDerivedCopier()->GetTransform()->GetTransform();
  if (document_.IsUsers()) WarnOfMissing(assembly);  // else it has told when it was opened for this
  // Two caches, because a part may be taken as it is at one place and as a box at another.
  std::map<UloRef<QNxPart>, std::vector<SourceBody>> parts, boxes;
  std::vector<QNxPlacedPart> all = assembly->GetParts();
  // Excluded parts go first, and TakeBox() receives the reduced list, so they do not enlarge an
  // assembly's box either.
  std::erase_if(all, [&](const QNxPlacedPart& placed) { return options.Excludes(placed.path); });
  std::set<std::vector<uint32_t>> boxed;
  for (const QNxPlacedPart& placed : all) {
    const QNxPassiveOccPath box = options.BoxOf(placed.path);
    // For a part at 2, 5 there are three cases. An empty box path takes its bodies, 2, 5 itself
    // gives a box for this part, and 2 gives one box for the whole subassembly. In the last case
    // the first part met below 2 makes the box and later ones are skipped.
    if (!box.IsEmpty() && box != placed.path) {
      if (boxed.insert(box.Instances()).second) HWX_TRY(TakeBox(box, all, bodies));
      continue;
    }
    const auto [part, isNew] = (box.IsEmpty() ? parts : boxes).try_emplace(placed.part);
    if (isNew) HWX_TRY((box.IsEmpty() ? ReadAll : ReadBox)(placed.part, part->second));
    // Copied by value, since the cached list is needed again at the part's next place.
    for (SourceBody body : part->second) {
      // The matrix on the right applies first: from the part into the assembly, then by the
      // transform of the link.
      PutAt(placed.path, outer * placed.place, body);
      bodies.push_back(std::move(body));
    }
  }
  return {};
}

// Takes one box for an assembly in the assembly, along its axes.
HWxResult DerivedSource::TakeBox(const QNxPassiveOccPath& inner, const std::vector<QNxPlacedPart>& parts,
                                 std::vector<SourceBody>& bodies) const {
  const ShrinkWrapOptions& options = link_.FindAttribute<KVxShrinkWrapAttribute>()->GetOptions();
  const WrgMatrix3d outer = link_.GetDerivedCopier()->GetTransform()->GetTransform();
  const UloRef<QNxAssembly> assembly(component_);
  const WrgMatrix3d place = assembly->GetPlace(inner);
  std::vector<SourceBody> inside;
  BBox box;
  for (const QNxPlacedPart& placed : parts) {
    if (options.BoxOf(placed.path) != inner) continue;
    std::vector<SourceBody> own;
    HWX_TRY(ReadAll(placed.part, own));
    for (SourceBody& body : own) {
      zox::TopologyPtr there;
      // Goes out to the top assembly and back into the inner one. With the inner assembly moved by
      // 10 along x and the part by 12, the part lies at 2 there.
      HWX_TRY(zox::Transform(*body.shape, place.inverse() * placed.place, there));
      box.AddBox(zox::BoxOf(*there));
      // Each body also gets its own key and place, which are needed if the result is flat and no
      // box replaces them.
      PutAt(placed.path, outer * placed.place, body);
      inside.push_back(std::move(body));
    }
  }
  HWX_TRY(BecomeBox(box, inside));
  if (!inside.empty() && inside.front().isBox) {
    PutAt(inner, outer * place, inside.front());
    // The reused entry still describes the first body. The box stands for the whole subassembly,
    // so that body's colour is dropped and the subassembly becomes its component.
    inside.front().color = nullptr;
    inside.front().component = assembly->FindInstance(inner)->GetComponent();
  }
  std::ranges::move(inside, std::back_inserter(bodies));
  return {};
}

// Tells a body whose file is missing from one that was really removed. The key must not be empty,
// as its last number, the body, is cut off first.
bool DerivedSource::LacksFileOf(const SourceKey& key) const {
  const UloRef<QNxAssembly> assembly(component_);
  // The instance that is there, of those that lead to the body
  for (SourceKey way(key.begin(), key.end() - 1); assembly && !way.empty(); way.pop_back()) {
    const UloRef<QNxComponentInstance> instance = assembly->FindInstance(QNxPassiveOccPath(way));
    // The innermost instance still present decides. For the key 3, 8, 21 it looks for 3, 8 and
    // then for 3; if 8 is gone but 3 has its component, the answer is false.
    if (instance) return !instance->GetComponent();
  }
  return false;
}

// Applies to part sources; for an assembly, or a node that no longer exists, the answer is false.
bool DerivedSource::HasUsedUp(const SourceKey& key) const {
  const UloRef<QNxPart> part(component_);
  const UloRef<QNxBody> body(part ? part->GetFragment()->GetNode(key.back()) : nullptr);
  return body && body->IsConsumed();
}

std::vector<UloRef<QNxReal>> DerivedSource::ParametersOf(const QNxDerivedCollector& link) {
  std::vector<UloRef<QNxReal>> copies;
  for (const UloRef<QNxScalar>& parameter : QNxParamUtil::GetNamedParameters(link.GetFragment())) {
    // The test for inputs must come before front() below, which needs at least one.
    if (!parameter->IsDerivedParameter() || parameter->Inputs().empty()) continue;
    const UloRef<QNxDerivedParameterCopier> copier(parameter->Inputs().front());
    // The target may hold copies from several links, and comparing definitions keeps those of this
    // one.
    if (copier && copier->GetCompDef() == link.GetCompDef()) copies.emplace_back(parameter);
  }
  return copies;
}

UFRxShape DerivedSource::ShapeOfPart(const UloRef<QNxPart>& part) {
  const QNxAtEnd whole(part->GetFragment());
  UFRxShape shape;
  shape.isRead = true;
  const QNxLostIds::Lost lost = QNxLostIds::All(part->GetFragment());
  for (const UloRef<QNxBody>& body : part->GetBodies()) {
    if (!body->Present()) continue;
    // One that was undone and made anew has its id, and may look alike.
    const uint64_t look = XTxFFColorUtil::LookOf(body) ^ QNxLostIds::LastGiven(lost, body->GetNodeId());
    shape.bodies = zox::Mix(shape.bodies, body->GetNodeId(), look);
    // Hiding a body changes this number but not the one above. Links to a part use the one above,
    // links to an assembly this one.
    if (YLxDesignViewUtil::IsShown(body)) shape.visibleBodies = zox::Mix(shape.visibleBodies, body->GetNodeId(), look);
  }
  for (const UloRef<QNxScalar>& parameter : QNxParamUtil::GetNamedParameters(part->GetFragment())) {
    const UloRef<QNxReal> real(parameter);
    // Mixes in the exact bits of the value, so that even a tiny change shows. Parameters that are
    // not real numbers are passed over.
    if (real)
      shape.parameters = zox::Mix(shape.parameters, real->GetNodeId(), std::bit_cast<uint64_t>(real->GetValue()));
  }
  // Zero is kept for a source that could not be read, so a part without bodies or parameters gets
  // 1 instead.
  for (uint64_t* number : {&shape.bodies, &shape.visibleBodies, &shape.parameters})
    *number = std::max(*number, uint64_t{1});
  return shape;
}

// The shape of an assembly is that of all files in it, whether they are open or not.
uint64_t DerivedSource::ShapeOf(const QNxDerivedCollector& link) {
  std::vector<std::wstring> files{PathOf(FileOf(link))};
  if (!link.IsShrinkwrap()) {
    const UFRxShape shape = ShapeAt(files.front());
    // Parameters count only if the link has copied some; otherwise a changed value would alter the
    // result for a link that does not use it. Zero is passed on unmixed, so that it still means
    // unread.
    return shape.bodies == 0 || ParametersOf(link).empty() ? shape.bodies : zox::Mix(shape.bodies, shape.parameters);
  }
  const HWxResultSuspendUserMessages quiet;
  UFRxFileSearch search;
  uint64_t all = 0;
  // The list is both queue and record of what was seen, and it grows during the loop, hence the
  // index. If A uses B and C, and both use D, the files are A, B, C, D, with D visited once;
  // circular references end for the same reason.
  for (size_t i = 0; i < files.size(); ++i) {
    const UFRxShape shape = ShapeAt(files[i]);
    if (i == 0 && !shape.isRead) return 0;  // any other that is missing counts as nothing
    all = zox::Mix(all, shape.visibleBodies);
    for (const UFRxReference& component : shape.components) {
      const std::wstring path = HWxPath::FromDisk(search.Find(component, files[i]).file);
      if (std::ranges::find(files, path) == files.end()) files.push_back(path);
    }
  }
  return all;
}
