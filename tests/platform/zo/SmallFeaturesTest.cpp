/*
 * Builds solids with the kernel, has their small features found and compares these with a short
 * text such as "1 hole 0.20, 1 tunnel". Names makes the text from the kind, the size and whether a
 * feature is cut in or stands out. An empty text means that nothing may be found.
 */
#include "zo/simplify/SmallFeatures.h"

#include <BRepAlgoAPI_Fuse.hxx>
#include <BRepFilletAPI_MakeChamfer.hxx>

#include <charconv>
#include <map>

#include "Made.h"

using namespace zox;

namespace {

std::string Names(const TopologyPtr& body) {
  // Like features are counted under one text, and the map sorts the texts, so the order in which
  // features are found doesn't matter. Sizes that agree when rounded to two decimals fall
  // together.
  std::map<std::string, int> counts;
  for (const SmallFeature& feature : FindSmallFeatures(*body)) {
    const char* name = feature.kind == SmallFeature::Round      ? "round"
                       : feature.kind == SmallFeature::Chamfer  ? "chamfer"
                       : feature.kind == SmallFeature::Revolved ? "revolved"
                       : feature.kind == SmallFeature::Hole     ? "hole"
                       : feature.kind == SmallFeature::Tunnel   ? "tunnel"
                                                                : "pocket";
    char size[32];
    // to_chars writes no closing zero, so the length has to come from the end it returns. A size
    // of 0 is left out of the text.
    const char* const end = std::to_chars(size, size + sizeof size, feature.size, std::chars_format::fixed, 2).ptr;
    ++counts[name + (feature.size > 0 ? ' ' + std::string(size, static_cast<std::size_t>(end - size)) : "") +
             (feature.isCut ? "" : " boss")];
  }
  std::string names;
  for (const auto& [name, count] : counts) names += (names.empty() ? "" : ", ") + std::to_string(count) + ' ' + name;
  return names;
}

TopoDS_Shape With(const TopoDS_Shape& blank, const TopoDS_Shape& tool) {
  BRepAlgoAPI_Fuse fuse(blank, tool);
  fuse.SimplifyResult();
  return fuse.Shape();
}

TopoDS_Shape Bevelled(const TopoDS_Shape& body, double width) {
  BRepFilletAPI_MakeChamfer chamfer(body);
  // The explorer comes to an edge once from each face beside it, so the 12 edges of a block are
  // added twice. The test expects 12 chamfers all the same.
  for (TopExp_Explorer edge(body, TopAbs_EDGE); edge.More(); edge.Next())
    chamfer.Add(width, TopoDS::Edge(edge.Current()));
  return chamfer.Shape();
}

}  // namespace

TEST(SmallFeatures, AreTold) {
  const struct {
    const char* what;
    TopoDS_Shape body;
    const char* features;
  } cases[] = {
      {"block", Block(4, 3, 2), ""},
      {"drilled", Without(Block(4, 3, 2), Rod(0.5, 9, {2, 1.5, -1})), "1 hole 0.50"},
      {"counterbored", Without(Without(Block(4, 3, 2), Rod(0.5, 9, {2, 1.5, -1})), Rod(0.8, 9, {2, 1.5, 1})),
       "1 hole 0.80"},
      {"boss", With(Block(4, 3, 2), Rod(0.5, 4, {2, 1.5, 0})), "1 hole 0.50 boss"},
      {"pocket with a hole in its floor",
       Without(Without(Block(4, 3, 2), Block(2, 1, 9, {1, 1, 1})), Rod(0.2, 9, {2, 1.5, -1})), "1 hole 0.20, 1 tunnel"},
      {"pocket", Without(Block(4, 3, 2), Block(2, 1, 9, {1, 1, 1})), "1 pocket"},
      {"across a rod", Without(Rod(2, 6), BRepPrimAPI_MakeCylinder(Axis(0, -9, 3, 0, 1, 0), 0.5, 20)), "1 hole 0.50"},
      {"rounded", Rounded(Block(4, 3, 2), 0.2), "12 round 0.20"},
      {"bevelled", Bevelled(Block(4, 3, 2), 0.2), "12 chamfer 0.20"},
      {"notched", Without(Block(4, 3, 2), Block(1, 9, 9, {1, -1, 1})), ""},
      {"bevelled rod", Bevelled(Rod(2, 6), 0.2), "2 chamfer 0.20"},
      {"rounded rod", Rounded(Rod(2, 6), 0.2), "2 round 0.20"},
      {"disc with a hub in a groove", With(Without(Rod(4, 1), Without(Rod(2.6, 9, {0, 0, 0.8}), Rod(2, 9))), Rod(2, 3)),
       "1 hole 2.00 boss, 1 hole 2.60 boss"},
  };
  // The size of a chamfer is the width along the faces, 0.20, and not the 0.28 across the slope. A
  // counterbore is one hole with the wider radius, 0.80, and a slot that is open at both ends is
  // no feature.
  for (const auto& [what, body, features] : cases) EXPECT_EQ(Names(Published(1, body)), features) << what;
}
