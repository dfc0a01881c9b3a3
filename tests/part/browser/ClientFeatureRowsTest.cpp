#include "Main/Derived/MakePartReq.h"
#include "Request/ClientFeature/ClientFeatureReq.h"
#include "Request/Promote/ImportFileObjectReq.h"
#include "Request/ShrinkWrapReq.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxPart.h"
#include "support/AssemblyFixture.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/ShownTree.h"
namespace {
using Lines = std::vector<std::wstring>;
std::wstring Block(int x, int line) {
  return L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 2 2 2 | Position = Point3 " +
         std::to_wstring(x) + L",0,0 |; " + std::to_wstring(line);
}
std::wstring Client(const std::wstring& elements, const std::wstring& flags, const std::wstring& needs, int line) {
  return L"PartClientFeatureCreate | ClientId = String \"a\" | FeatureType = String \"b\" | Elements = UloRefVect " +
         elements + L" | ElementVisibilities = BoolVect " + flags + L" | ElementEditabilities = BoolVect " + flags +
         L" | ConsumedNodes = UloRefVect  | DependencyObjects = UloRefVect " + needs + L" |; " + std::to_wstring(line);
}
// The browser must list each body that has a shape.
void Check(const Lines& lines) {
  Part part;
  ASSERT_OK(Replay(part, lines));
  const std::string expected = "Solid Bodies(" + std::to_string(Volumes(part).size()) + ")";
  EXPECT_NE(ShownTree(part).find(expected), std::string::npos) << "not " << expected << ShownTree(part).substr(0, 160);
}
// Computed anew, the part must show the same.
void CheckAnew(const Lines& lines) {
  Part part;
  ASSERT_OK(Replay(part, lines));
  const std::string shown = ShownTree(part);
  (void)part->GetPart()->UpdateComponent(true, nullptr);  // what was sick still is
  EXPECT_EQ(shown, ShownTree(part));
}
}  // namespace
// The one that waits for a deleted feature goes with it, its elements stay.
TEST(ClientFeatureRows, AfterItsDependencyIsDeleted) {
  Check(
      {Block(0, 10), Block(5, 11), Block(9, 12), Client(L"11.2 12.2", L"true true", L"13.2", 20),
       LR"(RQxDoBrowserReorderSurgery | Part = UloRef "KvRVSegment":0 | First = UloRef "KvRVSegment":3 | Last = UloRef "KvRVSegment":3 | Anchor = UloRef 12.2 | Location = Int 1 |; 30)",
       LR"(Delete Below Stopnode | Stop Node = UloRef "KvRVSegment":3 | SheetMetalPart = Bool false |; 31)"});
}
// An element of another client feature gets an element.
TEST(ClientFeatureRows, AfterANestedOneGrows) {
  Check({Block(0, 10), Client(L"", L"", L"", 20), Block(9, 12), Client(L"21.1 13.2", L"true true", L"", 30),
         L"Add an element to Part Client Feature | ClientFeature = UloRef 21.1 | ClientFeatureElement = UloRef 11.2 | "
         L"ElementVisibility = Bool true | ElementEditability = Bool true | ElementHighlight = Bool true |; 40"});
}
// The blank of its combine is suppressed: the tool, whose base the add-in hides, is a body again.
TEST(ClientFeatureRows, AfterTheBlankOfItsCombineIsSuppressed) {
  CheckAnew({Block(0, 10), Block(1, 11),
             L"Create Combine | Blank Body = UloRef 11.3 | Tool Bodies = UloRefVect 12.3 | Operation = Int 2 | "
             L"Keep Tool Bodies = Bool false |; 12",
             Client(L"12.2 13.0", L"false true", L"", 20), L"Suppress Feature | Feature Set = UloRefVect 11.2 |; 30"});
}
// An element stands below the stitch that uses up its surface, and is no longer grey when that surface is back.
TEST(ClientFeatureRows, AfterTheOtherSurfaceOfItsStitchIsSuppressed) {
  const std::wstring polygon = LR"(RQxBaseCreateRequest | Shape = String "Polygon" | Size = DoubleVect )";
  CheckAnew({polygon + L"0 0 0 2 0 0 2 2 0 0 2 0 |; 10", polygon + L"2 0 0 4 0 0 4 2 0 2 2 0 |; 11",
             Client(L"12.2", L"true", L"", 20),
             L"Create Knit Data | Knit Knits = UloRefVect 11.3 12.3 | Knit Stitch To Result Body = Bool false |; 30",
             L"Suppress Feature | Feature Set = UloRefVect 11.2 |; 40"});
}
// A partition uses up the body of an element that stands on the flat pattern, beside one of the folded part.
TEST(ClientFeatureRows, AfterABodyOnTheFlatPatternIsDivided) {
  CheckAnew({Block(0, 5), L"DYxFlatPatternCreateReq |; 6",
             LR"(RQxBaseCreateRequest | Shape = String "Cylinder" | Size = DoubleVect 2 3 | Position = Point3 3,3,2 |; 16)",
             Client(L"6.2 17.2", L"false true", L"", 20),
             LR"(Create Partition | Body = UloRef 17.3 | Origin Plane = String "XY Plane" | Points = Point3Vect 3.8,3,3.875 )"
             LR"(| Offset = String "3.875 cm" | Diameter = String "3 mm" | Depth = String "2 mm" | Taper = String "-5 deg" )"
             LR"(| Tolerance = String "1.05" | Flip = Bool false |; 25)"});
}
// The group of an imported surface is an element; its feature stays below the surface, which a stitch uses up.
TEST(ClientFeatureRows, AfterAnImportedGroupIsTakenIn) {
  const std::wstring polygon = LR"(RQxBaseCreateRequest | Shape = String "Polygon" | Size = DoubleVect )";
  CheckAnew({polygon + L"0 0 0 2 0 0 2 2 0 0 2 0 |; 10", polygon + L"2 0 0 4 0 0 4 2 0 2 2 0 |; 11",
             L"Create Promote | IsConfirmed = Bool false | EditingFeat = Bool false | KeepOriginal = Bool true | "
             L"DoStitch = Bool false | DoPromote = Bool true | Feature = UloRef null | Collector = UloRef null | "
             L"SurfaceTransformSize = Int 1 | SurfaceQNxBodies = UloRefVect 11.3 | "
             L"SurfaceTransform0 = DoubleVect 1 0 0 0 0 1 0 0 0 0 1 0 0 0 0 1 | PromoteToIFO = Bool true |; 20",
             L"Create Knit Data | Knit Knits = UloRefVect 21.3 12.3 | Knit Stitch To Result Body = Bool false |; 30",
             Client(L"22.1", L"true", L"", 40)});
}
// It stands below the bodies for the features of a component that it holds, also when they were listed with an import.
TEST(ClientFeatureRows, AfterAComponentIsTakenInWhoseFeaturesStandElsewhere) {
  Part source;
  Assembly assembly;
  ASSERT_OK(Replay(source, {Block(0, 10)}));
  source.Save();
  ASSERT_TRUE(assembly.Insert(source.File()));
  assembly.Save();
  for (const bool wraps : {false, true}) {
    SCOPED_TRACE(wraps);
    Part part;
    KVxSrvRootDPNode root;
    ASSERT_TRUE(root.Initialize(source.File(), nullptr));
    FileInfo file;
    file.SetCompName(L"x");
    ASSERT_OK(wraps ? part->ProcessChangeRequest(new KVxShrinkWrapRequest(assembly.File()))
                    : source->ProcessChangeRequest(new KVxMakePartReq(&root, file, file, part, nullptr, false)));
    const std::vector<UloRef<QNxFeature>> features = part->GetPart()->GetAllFeatures();
    ASSERT_OK(part->ProcessChangeRequest(new SRExMakeIFORequest(features, L"a.stp", nullptr, false)));
    QNxNodes rows;
    QNxBrowserUtil::GetTopLevelBrowserNodes(part->GetPart()->GetFragment(), rows);
    std::erase_if(rows, [](const UloRef<QNxNode>& row) { return !UloRef<QNxDerivedCollector>(row); });
    ClientFeatureData data(part->GetPart());
    data.SetClientId(L"a");
    data.SetFeatureType(L"b");
    data.InsertElementDef(rows.front(), false, false);
    ASSERT_OK(part->ProcessChangeRequest(new RQxClientFeatureCreateRequest(&data)));
    const std::string shown = ShownTree(part), listed = shown.substr(0, shown.find("\n  View"));
    EXPECT_EQ(listed.substr(listed.rfind("\n    ")), "\n      Client Feature1") << shown;
    (void)part->GetPart()->UpdateComponent(true, nullptr);
    EXPECT_EQ(shown, ShownTree(part));
  }
}
