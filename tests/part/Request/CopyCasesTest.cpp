/*
 * Replays a source part from request lines, copies some of its features into a target, and
 * measures what comes out. Cases() is the table: each Case holds the source lines, the target, the
 * inputs that are answered and the volumes, sizes and heights expected. CopyCase::Check runs one
 * case, and its flag chooses the way of copying: through the paste buffer, or through a file that
 * is authored first and then placed. Both ways get the same inputs and offset and must end in the
 * same geometry. Lengths without a unit are centimetres, so a block of 10, 12, 14 counts as 1680.
 */
#include <numbers>

#include "Request/Catalog/CatalogPlaceReq.h"
#include "Request/Catalog/FeatureDocRequest.h"
#include "Request/CopyPaste/CopyPasteFeatureRequest.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RequestChecks.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/YLxWorkFeature.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"

// Features are copied to all sorts of places: pasted by themselves, and placed as a catalog feature. Each time that is
// undone, replayed with nothing copied yet, stored and opened again.
namespace {
using Lines = std::vector<std::wstring>;
constexpr double kPi = std::numbers::pi;

// The left side is taken by value, so a constant such as kBlock stays unchanged when lines are
// added to it.
Lines operator+(Lines lines, const Lines& more) {
  lines.insert(lines.end(), more.begin(), more.end());
  return lines;
}

// A solid that stands on the ground or on a face: its lines begin at a number that ends with 0, and the extrusion gets
// the one that ends with 5.
const std::wstring kOwn = L"Operation = Int 1", kOnBlock = L"Operation = Int 3 | Bodies = UloRefVect 15.2",
                   kOnBoss = L"Operation = Int 3 | Bodies = UloRefVect 25.2";
// Builds the request lines of one extruded outline. With an empty face the sketch stays on the XY
// plane. The extra lines in placed come after the sketch is made and before its outline is drawn,
// so they can still attach or turn it. The text in how ends up in the extrusion line, with the
// operation and the bodies it works on.
Lines Solid(int number, const std::wstring& on, const std::wstring& corners, const std::wstring& height,
            const std::wstring& how = kOwn, const Lines& placed = {}) {
  const auto at = [number](int line) { return std::to_wstring(number + line); };
  Lines lines{LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; )" + at(0)};
  // Without a face the line number + 1 stays free, and a caller can use it in placed to attach the
  // sketch to something else.
  if (!on.empty()) {
    lines.push_back(L"RQxReattachPartSketchRequest | Sketch = UloRef " + at(1) + L".1 | Face = ENTITY " + on + L" |; " +
                    at(1));
  }
  return lines + placed +
         Lines{L"RQxPolylineReq | Points = DoubleVect " + corners + L" |; " + at(2), L"NFxProfileCreateReq |; " + at(3),
               L"Create Extrusion | Profile = UloRef " + at(4) + L".1 | Distance = String \"" + height + L"\" | " +
                   how + L" |; " + at(4)};
}
// A block of 8 × 6 × 4 with a corner in the origin, and a boss of 3 × 2 on it
const Lines kBlock = Solid(10, L"", L"0 0 8 0 8 6 0 6 0 0", L"deep = 4 cm");
// The height always defines a parameter, "tall" unless the caller names another, so a case can
// answer it as an input under that name.
Lines Boss(const std::wstring& how, const std::wstring& height = L"tall = 2 cm") {
  return Solid(20, L"@4,3,4", L"1 1 4 1 4 3 1 3 1 1", height, how);
}
// In the middle of an end of the boss that looks to X = 4
Lines Bore(const std::wstring& how) {
  // The square is 1 × 1 and goes 1 deep into the boss, so it takes 1 from a volume of 12 and
  // leaves 11. The argument names the body to cut: 25.2 for a boss of its own, 15.2 for one that
  // was joined to the block.
  return Solid(30, L"@4,2,5", L"1.5 4.5 2.5 4.5 2.5 5.5 1.5 5.5 1.5 4.5", L"1 cm",
               L"Reverse = Bool true | Operation = Int 2 | Bodies = UloRefVect " + how);
}

// A block of the target, given by its full sizes. The center defaults to the origin, so a block of
// 10, 12, 14 has its faces at x = ±5, y = ±6 and z = ±7, which is where the cases pick their
// points.
struct Box {
  double x, y, z;
  WrgPoint3d center = {};
};
// The answer to one input of the copied features, found by its label. One answer can carry a text
// and a point together, as "Face1" does in the case "names", where a parameter and a face share
// that label.
struct Selected {
  std::wstring label;
  std::wstring text = {};               // of a parameter, or the name of work geometry at the origin
  std::optional<WrgPoint3d> face = {};  // or edge
};
// One row of the table. The cases name their fields with designated initializers, which must
// follow the order of declaration, so a new field has to be placed with that in mind.
struct Case {
  std::string name;
  Lines source;
  // An index into the features of the source; copying runs from there to the last one. The default
  // leaves out the block, and 0 takes it along.
  size_t first = 1;                             // of the features that are copied
  bool planes = false;                          // these, too
  std::optional<std::vector<Box>> target = {};  // none: the source itself
  Lines more = {};                              // in the target
  std::vector<Selected> inputs = {};
  // Two shifts in the plane of the face and a turn in radians; the turn, or the whole offset, may
  // be left out.
  std::vector<double> offset = {};
  // One volume for each body of the target after the copy, those that were there before included.
  std::vector<double> volumes = {};
  std::optional<WrgVector3d> size = {};                   // of the last body
  // Needs a face in the first input, because Check measures from the plane of that face.
  std::optional<std::pair<double, double>> heights = {};  // of the last body above the face that is selected first
  std::vector<WrgPoint3d> faces = {};                     // points on faces of the last body
  // A parameter that is changed after the copy, and what the part must measure then. The heights
  // here count only if the case has heights of its own.
  struct Edited {
    const wchar_t *parameter, *text;
    std::vector<double> volumes;
    std::pair<double, double> heights = {};
  };
  std::optional<Edited> then = {};
  // Zero means that the copy must succeed. With another value only the refusal and the undoing are
  // checked, and the other expectations are not looked at.
  uint32_t error = 0;
};

std::vector<Case> Cases() {
  // An empty list is not the same as no target: it gives a new part without a body, while a case
  // that leaves target out copies into its own source.
  const std::vector<Box> nothing, block{{10, 12, 14}}, cube{{20, 20, 20}};
  const auto on = [](double x, double y, double z) { return Selected{L"Face1", L"", {{x, y, z}}}; };
  std::vector<Case> cases;

  // A shell that is open at its top and at one end, with walls of 2 mm
  const Lines shell = kBlock + Boss(kOwn, L"tall = deep / 2") +
                      Lines{
                          LR"(Create Shell | Thickness = String "wall = 2 mm" | Type = Int 0 | )"
                          LR"(Blank bodies = UloRefVect 25.2 | RemovedFaces = ENTITYVect @2,2,6 @4,2,5 | )"
                          LR"(OverrideFaceCounts = IntVect  | OverrideFaces = ENTITYVect  |; 40)"};
  // With tall = 3 the boss is 3 × 2 × 3 = 18. The walls of 0.2 leave a hollow of 2.8 × 1.6 × 2.8 =
  // 12.544, as the top and one end are open, so 5.456 remains.
  cases.push_back({.name = "shell",
                   .source = shell,
                   .target = block,
                   .inputs = {on(5, 0, 0), {L"tall", L"3 cm"}},
                   .volumes = {1680, 5.456},
                   .size = {{3, 3, 2}}});
  // The block of 192 and the shell that was copied keep their volumes. At the old height of 2 the
  // shell has 12 - 2.8 × 1.6 × 1.8 = 3.936, and only the copy grows to 5.456.
  cases.push_back({.name = "shell in its own part",
                   .source = shell,
                   .inputs = {on(4, 3, 0), {L"tall", L"high = 3 cm"}},
                   .volumes = {192, 3.936, 5.456}});
  // The input "deep" is answered with the parameter of that name in the part itself, so the copy
  // stays tied to it. At 6 cm the block becomes 8 × 6 × 6 = 288, and both shells get a height of 6
  // / 2 = 3.
  cases.push_back({.name = "shell that follows its own part",
                   .source = shell,
                   .inputs = {on(4, 3, 0), {L"deep", L"deep"}},
                   .volumes = {192, 3.936, 3.936},
                   .then = {{L"deep", L"6 cm", {288, 5.456, 5.456}}}});

  // What stands on a face of the copies goes along.
  const Lines bored = kBlock + Boss(kOwn) + Bore(L"25.2");
  cases.push_back({.name = "bore",
                   .source = bored,
                   .target = block,
                   .inputs = {on(-5, 0, 0)},
                   .volumes = {1680, 11},
                   .size = {{2, 3, 2}}});
  // The quarter turn swaps the sides of the boss: its 3 × 2 on the top face becomes 2 × 3, with
  // the height of 2 along Z.
  cases.push_back({.name = "bore, moved and turned",
                   .source = bored,
                   .target = block,
                   .inputs = {on(0, 0, 7)},
                   .offset = {1, 2, kPi / 2},
                   .volumes = {1680, 11},
                   .size = {{2, 3, 2}}});
  // The target has the corner and outline of the source block but another height, and no face is
  // selected. The copy must still stand on the top: the volume is 8 × 6 × height + 12 - 1, and the
  // bottom of the bore lies 1 above the block, at x = 3.
  for (const double height : {2, 4, 5, 8}) {
    cases.push_back({.name = "bore above a block of " + std::to_string(height),
                     .source = kBlock + Boss(kOnBlock) + Bore(L"15.2"),
                     .target = {{{8, 6, height, {4, 3, height / 2}}}},
                     .volumes = {48 * height + 11},
                     .faces = {{3, 2, height + 1}}});
  }
  const Lines pattern =
      kBlock + Boss(kOnBlock) +
      Lines{
          LR"(Create Rectangular Pattern | Features = UloRefVect 25.1 | Origin Direction = String "X Axis" | )"
          LR"(Count = String "2" | Spacing = String "35 mm" |; 40)"};
  // Two bosses of 12 join the cube of 8000. On the face at y = 10 they add their height of 2 to Y
  // alone; a pattern that left the face would change another side of the box or the volume.
  cases.push_back({.name = "pattern",
                   .source = pattern,
                   .target = cube,
                   .inputs = {on(0, 10, 0)},
                   .volumes = {8024},
                   .size = {{20, 22, 20}}});
  // The block is copied too and lands in an empty part. The second extrusion uses the profile of
  // the boss again and cuts 3 × 2 × 1 from the block: 192 - 6 = 186.
  cases.push_back(
      {.name = "two features of one sketch",
       .source =
           kBlock + Boss(kOwn) +
           Lines{LR"(Create Extrusion | Profile = UloRef 24.1 | Distance = String "1 cm" | Reverse = Bool true | )"
                 LR"(Operation = Int 2 | Bodies = UloRefVect 15.2 |; 40)"},
       .first = 0,
       .target = nothing,
       .volumes = {186, 12}});

  // Slanted faces, and a boss of several heights
  const Lines peg = kBlock + Boss(kOwn) + Solid(30, L"@2,2,6", L"2 1.5 3 1.5 3 2.5 2 2.5 2 1.5", L"1 cm", kOnBoss);
  // A parallelogram of area 96, extruded by 14 to 1344. Its long sides are not parallel to an
  // axis, so the copies have to be turned to stand on them.
  const Lines slanted = Solid(10, L"", L"0 0 10 3 8 12 -2 9 0 0", L"14 cm");
  // The points are the middles of three slanted sides and of the bottom.
  for (const auto& [face, tall, turn] : {std::tuple(on(5, 1.5, 7), L"5 mm", 0.),
                                         {on(9, 7.5, 7), L"1 cm", 0.5},
                                         {on(3, 10.5, 7), L"3 cm", 1.},
                                         {on(4, 6, 0), L"3 cm", 0.5}}) {
    // Reads the height in centimetres from the first character of the text: "5 mm" gives 0.5, and
    // "3 cm" gives 3. Another text in the list above must fit this rule.
    const double high = tall[0] == L'5' ? 0.5 : tall[0] - L'0';
    cases.push_back({.name = "peg on a boss " + std::to_string(high) + " high",
                     .source = peg,
                     .target = nothing,
                     .more = slanted,
                     .inputs = {face, {L"tall", tall}},
                     .offset = {1, 2, turn},
                     .volumes = {1344, 6 * high + 1},
                     .heights = {{0, high + 1}}});
  }

  // Drawn on a plane of the origin, with a peg at its end
  const Lines flat = Solid(20, L"", L"1 1 4 1 4 3 1 3 1 1", L"2 cm") +
                     Solid(30, L"@4,2,1", L"1.5 0.5 2.5 0.5 2.5 1.5 1.5 1.5 1.5 0.5", L"1 cm", kOnBoss);
  for (const auto& [plane, size] : {std::pair(L"XY Plane", WrgVector3d(4, 2, 2)),
                                    {L"XZ Plane", WrgVector3d(4, 2, 2)},
                                    {L"YZ Plane", WrgVector3d(2, 4, 2)}}) {
    // The label is the plane that the source was drawn on, the text the plane of the target that
    // takes its place. The boss of 3 and the peg of 1 make a length of 4, which runs along Y on
    // the YZ plane and along X on the other two.
    cases.push_back({.name = "on a plane",
                     .source = flat,
                     .first = 0,
                     .target = nothing,
                     .inputs = {{L"XY Plane", plane}},
                     .offset = {10, 0},
                     .volumes = {13},
                     .size = size});
  }

  // Its sketch follows an edge.
  const Lines along =
      kBlock +
      Solid(20, L"@4,3,4", L"1 1 4 1 4 3 1 3 1 1", L"2 cm", kOwn,
            {L"RQxEditCoordAxisReq | Sketch = UloRef 21.1 | Edge = ENTITY @4,0,4 | Reversed = Bool false |; 22"});
  // In the source the sketch takes its direction from an edge along X; the edge selected here runs
  // along Y. So the long side of 3 has to turn to Y.
  cases.push_back({.name = "along an edge",
                   .source = along,
                   .target = cube,
                   .inputs = {on(0, 0, 10), {L"Edge1", L"", {{10, 0, 10}}}},
                   .volumes = {8000, 12},
                   .size = {{2, 3, 2}}});

  // Pegs on two sides, each with its pattern along the X axis
  const auto repeated = [](const std::wstring& feature, int line) {
    // The spacing of 3 is more than the peg's width of 1, so the two pegs stay apart and each adds
    // its full volume.
    return Lines{L"Create Rectangular Pattern | Features = UloRefVect " + feature +
                 LR"( | Origin Direction = String "X Axis" | Count = String "2" | Spacing = String "3 cm" |; )" +
                 std::to_wstring(line)};
  };
  const Lines pegs = kBlock + Solid(20, L"@4,3,4", L"1 1 2 1 2 2 1 2 1 1", L"1 cm", kOnBlock) + repeated(L"25.1", 40) +
                     Solid(50, L"@4,6,2", L"-1 1 -2 1 -2 2 -1 2 -1 1", L"1 cm", kOnBlock) + repeated(L"55.1", 70);
  // The two faces selected look to Z and to X, so the pegs need different motions. Both patterns
  // use the one X axis, which can't follow both, and the copy is refused.
  cases.push_back({.name = "one axis for two motions",
                   .source = pegs,
                   .target = cube,
                   .inputs = {on(0, 0, 10), {L"Face2", L"", {{10, 0, 0}}}},
                   .error = 0xE04BF2B0});
  // Once an axis is selected, both patterns run along Y, which lies in both faces. Four pegs of 1
  // make 8004, and the box grows by 1 in X and in Z.
  cases.push_back({.name = "a selected axis",
                   .source = pegs,
                   .target = cube,
                   .inputs = {on(0, 0, 10), {L"Face2", L"", {{10, 0, 0}}}, {L"X Axis", L"Y Axis"}},
                   .volumes = {8004},
                   .size = {{21, 20, 21}}});

  // Two blocks with a peg each, which change places
  const Lines two = kBlock + Solid(20, L"", L"10 0 18 0 18 6 10 6 10 0", L"4 cm") +
                    Solid(30, L"@4,3,4", L"1 1 2 1 2 2 1 2 1 1", L"3 cm", kOnBlock) +
                    Solid(40, L"@14,3,4", L"11 1 13 1 13 3 11 3 11 1", L"3 cm", kOnBoss);
  // The peg of 1 × 1 × 3 goes from the first block to the large second one, and the peg of 2 × 2 ×
  // 3 to the small first one: 1000 + 12 and 8000 + 3. Equal pegs or equal blocks would hide a
  // mix-up.
  cases.push_back({.name = "exchanged",
                   .source = two,
                   .first = 2,
                   .target = {{{10, 10, 10}, {20, 20, 20, {30, 0, 0}}}},
                   .inputs = {{L"Face1", L"", {{30, 0, 10}}}, {L"Face2", L"", {{0, 0, 5}}}},
                   .volumes = {1012, 8003}});

  // A plane above the face goes along with the boss that begins on it.
  const Lines above = kBlock +
                      Lines{LR"(PlanarFacePlaneReq | Face = ENTITY @4,3,4 | Offset = String "above = 1 cm" |; 16)"} +
                      Solid(20, L"", L"1 1 4 1 4 3 1 3 1 1", L"2 cm", kOwn,
                            {L"RQxReattachPartSketchRequest | Sketch = UloRef 21.1 | Plane = UloRef 17.1 |; 21"});
  // The boss starts at the plane, 1 above the selected face, and ends at 3. Raising "above" to 3
  // moves it to 3 and 5 without changing its volume, which shows that the copied plane still
  // carries it.
  cases.push_back({.name = "on a plane that goes along",
                   .source = above,
                   .planes = true,
                   .target = block,
                   .inputs = {on(5, 0, 0)},
                   .offset = {1, 2},
                   .volumes = {1680, 12},
                   .heights = {{1, 3}},
                   .then = {{L"above", L"3 cm", {1680, 12}, {3, 5}}}});

  // A loft that ends on a plane above the block, which goes along
  const Lines lofted =
      kBlock +
      Lines{LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
            L"RQxReattachPartSketchRequest | Sketch = UloRef 21.1 | Face = ENTITY @4,3,4 |; 21",
            L"RQxPolylineReq | Points = DoubleVect 2 1 6 1 6 5 2 5 2 1 |; 22",
            L"NFxProfileCreateReq |; 23",
            LR"(PlanarFacePlaneReq | Face = ENTITY @4,3,4 | Offset = String "rise = 3 cm" |; 30)",
            L"RQxSketchOnWorkplaneReq | Plane = UloRef 31.1 |; 31",
            L"RQxPolylineReq | Points = DoubleVect 3 2 5 2 5 4 3 4 3 2 |; 32",
            L"NFxProfileCreateReq |; 33",
            LR"(Create Loft | Operation = Int 1 | Closed = Int 0 | NumSections = Int 2 | Profile0 = UloRef 24.1 | )"
            LR"(TangentType0 = Int 0 | Weight0 = String "0" | Angle0 = String "90 deg" | Profile1 = UloRef 34.1 | )"
            LR"(TangentType1 = Int 0 | Weight1 = String "0" | Angle1 = String "90 deg" |; 40)"};
  // The sections are 4 × 4 and 2 × 2, so the volume is rise / 3 × (16 + 4 + 8): 28 at a rise of 3,
  // and 56 at 6.
  cases.push_back({.name = "loft",
                   .source = lofted,
                   .planes = true,
                   .target = block,
                   .inputs = {on(5, 0, 0)},
                   .volumes = {1680, 28},
                   .heights = {{0, 3}},
                   .then = {{L"rise", L"6 cm", {1680, 56}, {0, 6}}}});
  // Only the patch is copied, not the boss whose profile it uses, so the sketch has to come along
  // for it. The patch has no thickness, hence a volume and a size in X of 0.
  cases.push_back(
      {.name = "patch",
       .source = kBlock + Boss(kOwn) +
                 Lines{LR"(Create BoundaryPatch3D Request | Uses Profile = Bool true | BPProfile = UloRef 24.1 |; 40)"},
       .first = 2,
       .target = block,
       .inputs = {on(5, 0, 0)},
       .volumes = {1680, 0},
       .size = {{0, 3, 2}}});

  // Parameters called as a key of the line, and as another input
  cases.push_back({.name = "names",
                   .source = kBlock + Boss(kOwn, L"Offset = 2 cm") +
                             Solid(30, L"@2,2,6", L"2 1.5 3 1.5 3 2.5 2 2.5 2 1.5", L"Face1 = 1 cm", kOnBoss),
                   .target = block,
                   .inputs = {{L"Face1", L"2 cm", {{5, 0, 0}}}, {L"Offset", L"1 cm"}},
                   .offset = {1, 1},
                   .volumes = {1680, 8},
                   .size = {{3, 3, 2}}});
  return cases;
}

struct CopyCase : testing::TestWithParam<Case> {
  // Collects the features from test.first on, and after them the planes if the case asks for them.
  // The index must not exceed the number of features.
  static QNxNodes Copied(KVxPartDoc* source, const Case& test) {
    const auto features = source->GetPart()->GetAllFeatures();
    QNxNodes copied(features.begin() + static_cast<std::ptrdiff_t>(test.first), features.end());
    for (const UloRef<QNxNode>& node : source->GetPart()->GetFragment()->GetNodes()) {
      // The cast gives null for a node that is not a plane. Planes of the origin are left out, as
      // each part has its own.
      const UloRef<QNxPlane> plane(node);
      if (test.planes && plane && plane->IsWorkGeometry() && !plane->IsBaseOrUCSGeometry()) copied.push_back(plane);
    }
    return copied;
  }
  // Goes through the paste buffer. The templates are built before the request is made, and the
  // buffer is shut down only after the request has been processed, because the request works with
  // the item in it.
  static HWxResult Paste(KVxPartDoc* document, const QNxNodes& nodes, const YLxCatalogPlacementData& how) {
    KVxPasteBufferServer& buffer = *KVxPasteBufferServer::PasteBufferServer();
    KVxPasteBufferItem* item = buffer.AddItemAndObserver(KVxPasteBufferItem::BuildItem(nodes), false);
    item->BuildTemplates(KVxPasteBufferItem::eSelected);
    const HWxResult pasted = document->ProcessChangeRequest(
        new KVxPasteFeatureRequest(item, KVxPasteBufferItem::eSelected, how.inputs, how.offset));
    KVxPasteBufferServer::Shutdown();  // the lines bring all that they need
    return pasted;
  }
  // Writes the nodes to the file as a feature that can be placed later. The result must be
  // checked, since placing reads that file.
  static HWxResult Author(KVxPartDoc* document, const QNxNodes& nodes, const std::wstring& file) {
    QNxFeatureExtractionContext context;
    for (const UloRef<QNxNode>& node : nodes) EXPECT_TRUE(context.AddFeature(node));
    HWX_TRY(context.IdentifyNodesToExtract());
    return document->ProcessNoTxnRequest(
        new KVxConsolidatedFeatureDocRequest(document->GetPart(), &context, file, L"Copied", false));
  }

  // Turns the answers of a case into inputs for one document. Work geometry is looked up in that
  // very document, so inputs made for one part must not be used for another.
  static TemplateInputs InputsOf(const Case& test, KVxPartDoc* document) {
    TemplateInputs inputs;
    for (const Selected& selected : test.inputs) {
      TemplateInput& input = inputs[selected.label];
      input.node = YLxWorkFeature::FindInOrigin(document->GetPart(), selected.text);
      // A text that names nothing in the origin is passed on as the expression of a parameter.
      if (!input.node) input.text = selected.text;
      if (!selected.face) continue;
      input.entity.SetPointOnly();
      input.entity.point = *selected.face;
    }
    return inputs;
  }

  // Carries a case through from the source to the edited copy. The order matters: the target and
  // the file must exist before copy runs, and the edit comes last because it changes the volumes
  // that were checked before.
  static void Check(const Case& test, bool asFeature) {
    Part source;
    ASSERT_OK(Replay(source, test.source));
    std::optional<Part> other;
    if (test.target) {
      other.emplace();
      for (const Box& box : *test.target) {
        ASSERT_OK((*other)->ProcessChangeRequest(
            RQxBaseCreateRequest::Block((*other)->GetPart(), box.x, box.y, box.z, box.center)));
      }
      ASSERT_OK(Replay(*other, test.more));
    }
    Part& part = other ? *other : source;
    // Taken before the copy, so that the heights after the copy and after the edit are measured
    // from the same plane.
    const WrgPlane ground = test.heights ? PlaneAt(part, *test.inputs.front().face) : WrgPlane();
    const TestFolder folder;
    const std::wstring file = folder.File("copied.vqe");
    if (asFeature) {
      ASSERT_OK(Author(source, Copied(source, test), file));
    }
    // Gathers nodes and inputs anew at each call, since it is run more than once. In a case
    // without a target, earlier copies still in the part would be gathered as well.
    const auto copy = [&](KVxPartDoc* document) {
      const YLxCatalogPlacementData how{.file = file, .inputs = InputsOf(test, document), .offset = test.offset};
      return asFeature ? document->ProcessChangeRequest(new KVxCompositeCatalogPlaceRequest(how))
                       : Paste(document, Copied(source, test), how);
    };
    if (test.error) {
      ExpectUndone(part, [&](KVxPartDoc* document) {
        HWxResult refused = copy(document);
        EXPECT_EQ(refused.Code(), test.error);
        return refused;
      });
      return;
    }
    ExpectUndone(part, copy);
    ExpectStored(part);  // slanted faces that were read lie a last digit elsewhere
    ExpectReplays(part, copy);
    ExpectVolumes(part, test.volumes);
    ExpectPlace(test, part, ground);
    ExpectStored(part);
    if (!test.then) return;
    ASSERT_OK(Edit(part, test.then->parameter, test.then->text));
    ExpectVolumes(part, test.then->volumes);
    if (test.heights) ExpectHeights(part->GetPart()->GetBodies().back()->GetModelerBody(), ground, test.then->heights);
  }

  // Looks at the first body only, so a case with heights must select a face of the first body in
  // its target.
  static WrgPlane PlaneAt(KVxPartDoc* document, const WrgPoint3d& point) {
    const ZOxFACE face = FaceAt(document->GetPart()->GetBodies().front(), point);
    return {zox::plane_point(face), zox::plane_normal(face)};
  }
  // How far it lies above the plane, at least and at most
  static void ExpectHeights(const ZOxBODY& body, const WrgPlane& ground, const std::pair<double, double>& expected) {
    // A body without vertices leaves these start values and so fails both expectations.
    double least = 1e9, most = -1e9;
    for (const ZOxVERTEX& vertex : zox::get_all_vertices(body)) {
      // The distance along the normal has a sign: a copy that stands on the wrong side of the face
      // gives negative heights.
      const double height = (zox::get_position(vertex) - ground.pointOnPlane()).dot(ground.normal());
      least = std::min(least, height), most = std::max(most, height);
    }
    EXPECT_NEAR(least, expected.first, 1e-6);
    EXPECT_NEAR(most, expected.second, 1e-6);
  }
  static void ExpectPlace(const Case& test, KVxPartDoc* document, const WrgPlane& ground) {
    const ZOxBODY last = document->GetPart()->GetBodies().back()->GetModelerBody();
    ASSERT_TRUE(last);
    // The box is parallel to the axes of the part, so its sizes show which way the copy was
    // turned, which a volume can't.
    if (test.size) {
      const BBox box = zox::get_entity_box(last);
      EXPECT_TRUE((box.Max() - box.Min()).isEqualTo(*test.size))
          << (box.Max() - box.Min()).x << ' ' << (box.Max() - box.Min()).y << ' ' << (box.Max() - box.Min()).z;
    }
    if (test.heights) ExpectHeights(last, ground, *test.heights);
    // A sketch must come before the feature that uses it, in the target as well as in the source.
    for (const UloRef<QNxFeature>& feature : document->GetPart()->GetAllFeatures()) {
      std::vector<UloRef<QNxSketch>> sketches;
      feature->GetSketches(sketches);
      for (const UloRef<QNxSketch>& sketch : sketches) EXPECT_LT(sketch->GetChronoId(), feature->GetChronoId());
    }
    for (const WrgPoint3d& point : test.faces) EXPECT_TRUE(FaceAt(last, point));
  }
};
}  // namespace

TEST_P(CopyCase, HoldsWhenItIsPasted) { Check(GetParam(), false); }
TEST_P(CopyCase, HoldsWhenItIsPlaced) { Check(GetParam(), true); }

// Test names may hold only letters, digits and underscores, so other characters are replaced. The
// index keeps names apart that would be equal, such as the three cases "on a plane".
INSTANTIATE_TEST_SUITE_P(All, CopyCase, testing::ValuesIn(Cases()), [](const auto& test) {
  std::string name = test.param.name;
  std::ranges::replace_if(
      name, [](char letter) { return !std::isalnum(static_cast<unsigned char>(letter)); }, '_');
  return name + "_" + std::to_string(test.index);
});
