/*
 * Makes, changes, combines and marks bodies through their handles. An operation reads the shape
 * from the body's record, has a new one made from it, and sets that in the record once this has
 * succeeded, so handles to the body go on to the new shape. Marks take the same path: they belong
 * to the shape, and change_marks sets a shape with new ones.
 */
#include "zo/entities/Bodies.h"

#include <algorithm>

#include "wrg/WrgMatrix3d.h"
#include "zo/body/KernelCall.h"
#include "zo/body/Measure.h"
#include "zo/cut/Operations.h"
#include "zo/entities/Entities.h"
#include "zo/entities/SmoothEdges.h"
#include "zo/handles/BodyRecord.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Bodies"};

// Names bodies that are made outside of any feature; what goes into one body with its like is renamed there.
enum : FeatureName { kCuboid = 1, kCylinder, kBoolean };

// A deleted or used up body has a record without a shape, so its handles fail here.
bool IsBody(const ZOxENTITY& entity) { return entity.Kind() == EntityKind::Body && entity.Topology(); }

HWxResult Boolean(EBoolean operation, const ZOxENTITY& tool, const ZOxENTITY& blank) {
  // A body can't be its own tool: the tool's record is emptied last, which would delete the result
  // just set in the blank's.
  if (!IsBody(tool) || !IsBody(blank) || tool == blank) return Fail(E_BadInput, 31);
  TopologyPtr result;
  HWX_TRY(Combine(kBoolean, operation, *blank.Topology(), {&tool.Topology(), 1}, result));
  blank.Record()->Set(std::move(result));
  tool.Record()->Set(nullptr);
  return {};
}

}  // namespace

ZOxBODY make_body(TopologyPtr shape, const ZOxPartition& partition) {
  return shape ? ZOxBODY(ZOxENTITY(std::make_shared<BodyRecord>(std::move(shape), partition))) : ZOxBODY();
}

HWxResult copy_body(const ZOxENTITY& source, ZOxBODY& copy, const ZOxPartition& partition, bool, bool) {
  if (!IsBody(source)) return Fail(E_BadInput, 56);
  TopologyPtr shape = source.Topology();
  std::vector<MarkRecord> marks = shape->GetMarks().Records();
  // Only a copy that loses marks needs a shape of its own. Otherwise both records hold the same
  // one, which works because the operations here replace a record's shape and don't edit it.
  if (std::erase_if(marks, [](const MarkRecord& record) { return !Marks::IsCopiedWithBody(record.mark); })) {
    shape = shape->WithMarks(Marks(std::move(marks)));
  }
  copy = make_body(std::move(shape), partition);
  return {};
}

HWxResult transform_body(const WrgMatrix3d& matrix, const ZOxENTITY& body) {
  if (!IsBody(body)) return Fail(E_BadInput, 71);
  // A matrix that moves nothing sets no new shape.
  if (matrix == WrgMatrix3d()) return {};
  TopologyPtr moved;
  HWX_TRY(Transform(*body.Topology(), matrix, moved));
  body.Record()->Set(std::move(moved));
  return {};
}

HWxResult translate_body(const ZOxENTITY& body, const WrgVector3d& by) {
  return transform_body(WrgMatrix3d::translation(by), body);
}

HWxResult delete_entity(const ZOxENTITY& body) {
  if (!IsBody(body)) return Fail(E_BadInput, 83);
  body.Record()->Set(nullptr);
  return {};
}

HWxResult make_cuboid(double x, double y, double z, ZOxBODY& made, const WrgPoint3d& at) {
  TopologyPtr shape;
  HWX_TRY(MakeCuboid(kCuboid, x, y, z, shape, at));
  made = make_body(std::move(shape));
  return {};
}

HWxResult make_cylinder(double radius, double height, ZOxBODY& made, const WrgPoint3d& at) {
  TopologyPtr shape;
  HWX_TRY(MakeCylinder(kCylinder, radius, height, shape, at));
  made = make_body(std::move(shape));
  return {};
}

HWxResult unite(const ZOxENTITY& tool, const ZOxENTITY& blank, bool, bool, bool) {
  return Boolean(EBoolean::Unite, tool, blank);
}

HWxResult unite_with_seams(const ZOxENTITY& tool, const ZOxENTITY& blank) {
  // The tool's faces must be marked before they go into the blank, since afterwards nothing here
  // tells them from the blank's own.
  add_no_merge_attributes(tool);
  HWX_TRY(unite(tool, blank));
  // A seam is a smooth edge between two faces of one kind. Both handles are tested before their
  // indices are used, as an edge at a boundary has no second face.
  const auto isSeam = [](const ZOxEDGE& edge) {
    ZOxFACE a, b;
    get_manifold_adjacent_faces(edge, a, b);
    const std::vector<Face>& faces = edge.Topology()->Faces();
    return a && b && faces[a.Index()].kind == faces[b.Index()].kind && is_blend_smooth(edge);
  };
  // Only faces at seams keep the mark: others would stay apart from what later features add to them.
  change_marks(blank, [&](Marks& marks) {
    // `marks` is a copy, so the shape that the faces and edges are read from stays the same during
    // the loop.
    for (const ZOxFACE& face : get_all_faces(blank)) {
      if (std::ranges::any_of(get_all_edges(face), isSeam)) continue;
      marks.Remove(EntityKind::Face, face.Index(), Mark::NoMerge);
    }
    return true;
  });
  return {};
}

HWxResult subtract(const ZOxENTITY& tool, const ZOxENTITY& blank) { return Boolean(EBoolean::Subtract, tool, blank); }

HWxResult intersect(const ZOxENTITY& tool, const ZOxENTITY& blank) { return Boolean(EBoolean::Intersect, tool, blank); }

BBox get_entity_box(const ZOxENTITY& entity) {
  const std::uint32_t index = entity.Index();
  return index == kNoIndex ? BBox() : BoxOf(*entity.Topology(), entity.Kind(), index);
}

HWxResult check_entity_quality(const ZOxENTITY& body, std::vector<ZOxENTITY>& bad, bool& checked, bool& sound) {
  if (!IsBody(body)) return Fail(E_BadInput, 122);
  std::vector<EntityPlace> faults;
  HWX_TRY(FindFaults(*body.Topology(), faults));
  // Faults are added to what `bad` already holds. When the search fails, `checked` and `sound`
  // keep their values and no mark is set.
  for (const EntityPlace& fault : faults) bad.emplace_back(body, fault.kind, fault.index);
  checked = true;
  sound = faults.empty();
  // The first number says checked, the second sound; is_entity_WVE_quality_attrib_set reads them
  // in this order.
  set_mark(body, Mark::EntityQuality, {L"", {1.0, sound ? 1.0 : 0.0}});
  return {};
}

bool is_entity_WVE_quality_attrib_set(const ZOxENTITY& body, bool& set, bool& checked, bool& sound) {
  const MarkValue* mark = get_mark(body, Mark::EntityQuality);
  // Without a mark, the three answers are false.
  set = mark;
  checked = mark && mark->numbers[0] != 0;
  sound = mark && mark->numbers[1] != 0;
  return set;
}

void strip_attribs(const ZOxENTITY& body, int, int type) {
  // `type` is the number of a Mark, such as entity_quality_attrib_type answers.
  change_marks(body, [&](Marks& marks) { return marks.RemoveAll(static_cast<Mark>(type)); });
}

void set_render_attrib(const ZOxENTITY& body) { set_mark(body, Mark::Render); }

void add_no_merge_attributes(const ZOxENTITY& body) {
  change_marks(body, [&](Marks& marks) {
    // The new records join those already there, and one change takes them together, so a single
    // new shape is set however many faces there are. The shape is read only in here because
    // change_marks has tested it by then.
    std::vector<MarkRecord> records = marks.Records();
    const auto faces = static_cast<std::uint32_t>(body.Topology()->Faces().size());
    for (std::uint32_t face = 0; face < faces; ++face)
      records.push_back({EntityKind::Face, face, Mark::NoMerge, {}, {}});
    marks = Marks(std::move(records));
    return true;
  });
}

bool change_marks(const ZOxENTITY& body, const std::function<bool(Marks&)>& change) {
  if (!body.Topology()) return false;
  // `change` works on a copy, so its false leaves body and shape as they were. Any entity will do
  // for `body`, since only its record and shape are used.
  Marks marks = body.Topology()->GetMarks();
  if (!change(marks)) return false;
  body.Record()->Set(body.Topology()->WithMarks(std::move(marks)));
  return true;
}

const MarkValue* get_mark(const ZOxENTITY& entity, Mark mark, const std::wstring& key) {
  const std::uint32_t index = entity.Index();
  // The answer points into the marks of the present shape, so don't keep it past a change of the
  // body.
  return index == kNoIndex ? nullptr : entity.Topology()->GetMarks().Find(entity.Kind(), index, mark, key);
}

bool set_mark(const ZOxENTITY& entity, Mark mark, MarkValue value, const std::wstring& key) {
  const std::uint32_t index = entity.Index();
  if (index == kNoIndex) return false;
  return change_marks(entity, [&](Marks& marks) {
    // `value` can be moved because change_marks calls this at most once.
    return marks.Set({entity.Kind(), index, mark, key, std::move(value)});
  });
}

bool remove_mark(const ZOxENTITY& entity, Mark mark, const std::wstring& key) {
  const std::uint32_t index = entity.Index();
  if (index == kNoIndex) return false;
  return change_marks(entity, [&](Marks& marks) { return marks.Remove(entity.Kind(), index, mark, key); });
}

}  // namespace zox
