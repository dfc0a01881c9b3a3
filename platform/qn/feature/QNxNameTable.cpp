/*
 * Keeps names of brep records as steps for a small stack calculator and runs them for copies. Read
 * fills the table with one QNxNameReader. NameCopies calculates each name from the node ids of the
 * copies and the names of the chosen inputs, so the copies need their final ids by then. CopyWith
 * moves the table itself over to the copies, so that they can be copied in turn. FindLike looks in
 * a body for the entity that matches an input by place and direction.
 */
#include "qn/feature/QNxNameTable.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/feature/QNxExtraction.h"
#include "qn/feature/QNxNameReader.h"
#include "zo/body/NameLog.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"
#include "zo/names/Names.h"

ULO_REGISTER(QNxTemplateNamesAttribute)

namespace {
constexpr HWxSource Fail{"qn\\QNxNameTable"};
constexpr uint32_t kUnknownName = 0xE04BF217;

using Steps = std::vector<QNxNameStep>;

// The result is the value on top at the end, or 0 for no steps. Missing copies, inputs and
// operands count as 0 and don't stop the calculation. The steps 5, 7, eSum 2, 3, eMix give
// Mix(SumOfNames({5, 7}), 3).
zox::EntityName Calculate(const Steps& steps, const QNxNodeCopier& copier, const std::vector<zox::EntityName>& inputs) {
  std::vector<uint64_t> stack;
  // Removes the last values and returns them in the order they were pushed, which eMix and eLoop
  // rely on. A shorter stack gives fewer, so those two check for exactly two.
  const auto take = [&stack](uint64_t count) {
    const auto first = stack.end() - static_cast<std::ptrdiff_t>(std::min<uint64_t>(count, stack.size()));
    std::vector<uint64_t> last(first, stack.end());
    stack.erase(first, stack.end());
    return last;
  };
  const auto idOf = [&copier](const UloRef<QNxNode>& node) -> uint64_t {
    const UloRef<QNxNode> copy = copier.CopyOf(node);
    return copy ? copy->GetNodeId() : 0;
  };
  for (const QNxNameStep& step : steps) {
    switch (step.kind) {
      case QNxNameStep::eNumber:
        stack.push_back(step.number);
        break;
      case QNxNameStep::eNode:
        stack.push_back(idOf(step.node));
        break;
      case QNxNameStep::eShape:
        stack.push_back(zox::Mix(idOf(step.node), step.number));
        break;
      case QNxNameStep::eInput:
        stack.push_back(step.number < inputs.size() ? inputs[step.number] : 0);
        break;
      case QNxNameStep::eMix: {
        const std::vector<uint64_t> two = take(2);
        stack.push_back(two.size() == 2 ? zox::Mix(two[0], two[1]) : 0);
        break;
      }
      case QNxNameStep::eVertex:
        stack.push_back(zox::NameOfVertex(zox::SumOfNames(take(1))));
        break;
      case QNxNameStep::eLoop: {
        const std::vector<uint64_t> two = take(2);
        stack.push_back(two.size() == 2 ? zox::NameOfLoop(two[0], two[1]) : 0);
        break;
      }
      case QNxNameStep::eSum:
        stack.push_back(zox::SumOfNames(take(step.number)));
        break;
      case QNxNameStep::eRing:
        stack.push_back(zox::NameOfRing(take(step.number)));
        break;
    }
  }
  return stack.empty() ? 0 : stack.back();
}

// A loop takes the normal of its face, and an edge the line from its start to its end, however it
// curves between. A vertex has no direction and gives the default vector.
WrgVector3d DirectionOf(const ZOxENTITY& entity) {
  if (entity.Kind() == zox::EntityKind::Loop) return DirectionOf(zox::get_face(entity));
  if (entity.Kind() == zox::EntityKind::Face) return zox::face_normal(ZOxFACE(entity), zox::average_point(entity));
  if (entity.Kind() != zox::EntityKind::Edge) return {};
  const ZOxEDGE edge(entity);
  return (zox::edge_end_position(edge) - zox::edge_start_position(edge)).normal();
}

std::vector<ZOxENTITY> EntitiesOf(const ZOxBODY& body, zox::EntityKind kind) {
  const auto all = [](const auto& entities) { return std::vector<ZOxENTITY>(entities.begin(), entities.end()); };
  if (kind == zox::EntityKind::Face) return all(zox::get_all_faces(body));
  if (kind == zox::EntityKind::Loop) return all(zox::get_all_loops(body));
  return kind == zox::EntityKind::Edge ? all(zox::get_all_edges(body)) : all(zox::get_all_vertices(body));
}
}  // namespace

ZOxENTITY QNxEntityInput::FindLike(const ZOxBODY& where) const {
  ZOxENTITY nearest;
  double least = 0;
  for (const ZOxENTITY& entity : EntitiesOf(where, kind)) {
    const double turn = DirectionOf(entity).dot(direction);
    // Without a direction anything fits. For unit vectors 0.999 allows about 2.6 degrees. An edge
    // may run the other way, so -1 fits it, but a face or loop with the opposite normal is turned
    // down.
    const bool liesSo = direction == WrgVector3d() || (kind == zox::EntityKind::Edge ? std::abs(turn) : turn) > 0.999;
    const double distance = (zox::average_point(entity) - point).length();
    // `least` means nothing until there is a nearest one, hence the check. At equal distance the
    // first one found stays.
    if (!liesSo || (nearest && distance >= least)) continue;
    nearest = entity;
    least = distance;
  }
  return nearest;
}

QNxEntityInput::QNxEntityInput(const ZOxENTITY& entity, const UloRef<QNxNode>& body, size_t number)
    : kind(entity.Kind()), body(body), point(zox::average_point(entity)), direction(DirectionOf(entity)) {
  using enum zox::EntityKind;
  const wchar_t* name = kind == Face ? L"Face" : kind == Loop ? L"Loop" : kind == Edge ? L"Edge" : L"Point";
  label = name + std::to_wstring(number);
}

// Records without a name are left out. After a failure the table is incomplete: names ends before
// the failing record and inputs isn't set. The message is labelled with the first feature, so
// there must be one.
HWxResult QNxNameTable::Read(const QNxFeatureContent& content) {
  QNxNameReader reader(content);
  names.clear();
  for (const UloRef<UloIDed>& object : content.objects) {
    const UloRef<QNxBrepId> record(object);
    if (!record || !record->GetName()) continue;
    Steps steps;
    if (!reader.Read(record, steps)) return Fail(kUnknownName, 96, content.features.front()->GetBrowserLabel());
    names.push_back({record, std::move(steps)});
  }
  // eInput steps hold places in this list, so its order must stay as the reader made it.
  inputs = reader.GetInputs();
  return {};
}

// `entities` must follow the order of `inputs`, one name for each. Records without a copy are
// passed over.
void QNxNameTable::NameCopies(const QNxNodeCopier& copier, const std::vector<zox::EntityName>& entities) const {
  for (const Name& name : names) {
    const UloRef<QNxBrepId> record(name.record), copy = copier.CopyOf(record);
    if (copy) copy->Rename(Calculate(name.steps, copier, entities), copier.CopyOf(record->GetBody()));
  }
}

QNxNameTable QNxNameTable::CopyWith(const QNxNodeCopier& copier) const {
  QNxNameTable copy = *this;
  for (Name& name : copy.names) {
    name.record = copier.CopyOf(name.record);
    for (QNxNameStep& step : name.steps) {
      if (!step.node) continue;
      step.node = copier.CopyOf(step.node);
      // The names in the copied body are already mixed with its id, so that mix is what the next
      // copy starts from. If this copy has id 12 and the next one 30, Calculate gives Mix(30,
      // Mix(12, number)).
      if (step.kind == QNxNameStep::eShape) step.number = zox::Mix(step.node->GetNodeId(), step.number);
    }
  }
  for (QNxEntityInput& input : copy.inputs) input.body = copier.CopyOf(input.body);
  return copy;
}
