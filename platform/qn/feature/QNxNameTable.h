#pragma once

#include <string>
#include <vector>

#include "hwx/HWxResult.h"
#include "qn/feature/QNxNodeCopier.h"
#include "qn/node/QNxAttributes.h"
#include "ulo/UloGeometry.h"
#include "zo/body/Entity.h"
#include "zo/handles/ZOxENTITY.h"

class QNxBody;
class QNxBrepId;
struct QNxFeatureContent;

// A step in calculating the name of a face, edge or vertex, on a stack of numbers. The names of copied features come
// from the node ids of the copies, so a name is kept as the way to it.
struct QNxNameStep {
  enum EKind : uint8_t {
    eNumber,
    eNode,    // its node id
    eShape,   // the entity with that number of a body that a base feature brings in
    eInput,   // the name of the input with that number
    eMix,     // mixes the last two
    eVertex,  // the vertex for the last, the sum of the faces round it
    eSum,     // adds up that many
    eRing,    // for that many faces around a piece
    eLoop,    // for the last two, a face and the sum of the edges
  };
  EKind kind = eNumber;
  uint64_t number = 0;
  UloRef<QNxNode> node = {};

  template <class V>
  void Members(V visit) {
    visit(kind);
    visit(number);
    visit(node);
  }
};

// A face, edge or vertex that features need and don't make themselves. Whoever places them selects another one in its
// place.
struct QNxEntityInput {
  std::wstring label;
  zox::EntityKind kind = zox::EntityKind::None;
  UloRef<QNxNode> body;
  WrgPoint3d point;       // on it
  WrgVector3d direction;  // the way of an edge, or the normal of a face

  QNxEntityInput() = default;
  QNxEntityInput(const ZOxENTITY& entity, const UloRef<QNxNode>& body, size_t number);

  // Finds the entity of that body that looks most like it; null when none lies the same way.
  ZOxENTITY FindLike(const ZOxBODY& body) const;

  template <class V>
  void Members(V visit) {
    visit(label);
    visit(kind);
    visit(body);
    visit(point);
    visit(direction);
  }
};

// The table of how the features of a template name entities of bodies
struct QNxNameTable {
  struct Name {
    UloRef<QNxNode> record;
    std::vector<QNxNameStep> steps;

    template <class V>
    void Members(V visit) {
      visit(record);
      visit(steps);
    }
  };
  std::vector<Name> names;
  std::vector<QNxEntityInput> inputs;

  // Finds the ways to the names of the records among the objects. Fails for one that no way leads to.
  HWxResult Read(const QNxFeatureContent& content);
  // Names what the copies of the records stand for; `entities` are the names that the inputs have there.
  void NameCopies(const QNxNodeCopier& copier, const std::vector<zox::EntityName>& entities) const;
  QNxNameTable CopyWith(const QNxNodeCopier& copier) const;  // the table for the copies, from which others are copied

  template <class V>
  void Members(V visit) {
    visit(names);
    visit(inputs);
  }
};

class QNxTemplateNamesAttribute : public QNxValueAttribute<QNxNameTable> {
  QNX_VALUES(QNxTemplateNamesAttribute)
  const QNxNameTable& GetTable() const { return Get(); }
};
