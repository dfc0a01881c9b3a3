/*
 * Tests the browser entries of work planes, axes, points and coordinate systems: what they look
 * like, what they are called, when they are dimmed or filtered out, and when they disappear. A
 * typical test makes a node in the part, gets its entry from EntryOf, changes the node or its
 * surroundings and reads the entry again. Touch brings an entry up to date after a change; where a
 * test reads without it, the entry has to follow by itself. The last test opens parts in older
 * forms and looks its entry up again by object id.
 */
#include "EntryTestBase.h"
#include "browser/geometry/KVxCGEntry.h"
#include "browser/geometry/KVxUCSEntry.h"
#include "qn/browser/QNxBrowserNodes.h"
#include "support/OlderForm.h"
#include "support/ShownTree.h"
#include "tq/TQxAttributes.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/UloSegmentType.h"

namespace {
struct WorkFeatures : Entries {
  UloRef<QNxPlane> Plane(const WrgVector3d& normal) const { return Make<QNxPlane>(WrgPlane(WrgPoint3d(), normal)); }
  // The line runs from the default point to that point moved by `along`, so the vector sets both
  // its direction and its length.
  UloRef<QNxLine3> Axis(const WrgVector3d& along) const {
    return Make<QNxLine3>(WrgLineSeg3d(WrgPoint3d(), WrgPoint3d() + along));
  }
  // Touches the entry before handing it out, so marks that were put on the node earlier already
  // count in what the caller reads.
  UloRef<KVxCGEntry> EntryOf(const UloRef<QNxGeometry3>& node) const {
    UloRef<KVxCGEntry> entry(Ask(node));
    Touch(entry);
    return entry;
  }
  void Touch(const UloRef<KVxCGEntry>& entry) const { entry->Touch(manager.Get(), KVxEntryBase::E_All); }
};
}  // namespace

TEST(Origin, ShowsInTheBrowserOfEveryPart) {
  // The block is searched for as one string, so the order of the rows and their indentation are
  // checked along with the names.
  const std::string origin =
      "\n  Origin\n    YZ Plane\n    XZ Plane\n    XY Plane\n    X Axis\n    Y Axis\n    Z Axis\n    Center Point\n";
  Part part;
  EXPECT_NE(ShownTree(part).find(origin), std::string::npos) << ShownTree(part);
  // The rows must also come back from the file, not just from the making of a new part.
  part.Save();
  part.Close();
  part.Open();
  EXPECT_NE(ShownTree(part).find(origin), std::string::npos) << ShownTree(part);
}

TEST_F(WorkFeatures, LookLikeWhatTheyAre) {
  // These are bits, so a case can combine them: kFixed | kShared is 6 and sets both marks on one
  // node.
  enum : uint32_t { kOrigin = 1, kFixed = 2, kShared = 4 };
  const WrgVector3d x = WrgVector3d::kXAxis, y = WrgVector3d::kYAxis, z = WrgVector3d::kZAxis, slanted(1, 1, 0);
  const HWxGUID plane = QNxPlane::Meta()->GetID(), axis = QNxLine3::Meta()->GetID(), point = QNxPoint3::Meta()->GetID();
  // Lies away from the default point, to show that the origin mark alone makes a center point,
  // wherever the point is.
  const auto away = Make<QNxPoint3>(WrgPoint3d(1, 2, 3));
  struct Case {
    UloRef<QNxGeometry3> node;
    uint32_t marks;
    KVxCGEntry::EKind kind;
    const wchar_t* help;
    HWxGUID icon;
    uint32_t prefix;
  };
  // The origin mark outranks the others: Plane(x) with kOrigin | kShared is a YZ plane with the
  // plain icon, while kShared alone brings the shared icon. Among origin planes the normal picks
  // the kind, x giving YZ, y giving XZ and z giving XY; the slanted normal (1, 1, 0) fits none and
  // falls back to a plain work plane. Fixed planes and axes have no help topic, but a fixed point
  // has one, and all of them keep the prefix of their plain kind.
  const Case cases[] = {
      {Plane(x), 0, KVxCGEntry::E_Plane, L"KV_Work_Plane", plane, 0x60040038},
      {Plane(x), kShared, KVxCGEntry::E_Plane, L"KV_Work_Plane", KVxCGEntry::guidSharedPlane, 0x60040038},
      {Plane(x), kFixed, KVxCGEntry::E_FixedPlane, L"", KVxCGEntry::guidFixedPlane, 0x60040038},
      {Plane(x), kOrigin | kShared, KVxCGEntry::E_YZPlane, L"KV_YZ_Plane", plane, 0x604B2CEF},
      {Plane(y), kOrigin, KVxCGEntry::E_XZPlane, L"KV_XZ_Plane", plane, 0x604B2CF0},
      {Plane(z), kOrigin | kFixed, KVxCGEntry::E_XYPlane, L"KV_XY_Plane", plane, 0x604B2CEE},
      {Plane(slanted), kOrigin, KVxCGEntry::E_Plane, L"KV_Work_Plane", plane, 0x60040038},
      {Axis(z), 0, KVxCGEntry::E_Axis, L"KV_Work_Axis", axis, 0x60040037},
      {Axis(z), kOrigin, KVxCGEntry::E_ZAxis, L"KV_Z_Axis", axis, 0x604B2CF3},
      {Axis(z), kFixed, KVxCGEntry::E_FixedAxis, L"", KVxCGEntry::guidFixedAxis, 0x60040037},
      {away, kOrigin, KVxCGEntry::E_CenterPoint, L"KV_Center_Point", point, 0x604B2CF4},
      {Make<QNxPoint3>(WrgPoint3d()), 0, KVxCGEntry::E_Point, L"KV_Work_Point", point, 0x60040039},
      {Make<QNxPoint3>(WrgPoint3d()), kFixed | kShared, KVxCGEntry::E_FixedPoint, L"KV_Grounded_Work_Point",
       KVxCGEntry::guidFixedSharedPoint, 0x60040039},
  };
  for (const Case& c : cases) {
    // The pointer difference is the index of the row, which tells in a failure message which case
    // it was.
    SCOPED_TRACE(&c - cases);
    c.node->MarkAsBaseGeometry(c.marks & kOrigin);
    c.node->SetGrounded(c.marks & kFixed);
    // MarkShared takes no argument, so unlike the other two marks it can only be left out by not
    // calling it.
    if (c.marks & kShared) c.node->MarkShared();
    // The entry is asked for after the marks are set, because EntryOf reads the node into it.
    const UloRef<KVxCGEntry> entry = EntryOf(c.node);
    EXPECT_EQ(entry->GetKind(), c.kind);
    EXPECT_EQ(entry->GetHowToHelp(), c.help);
    EXPECT_EQ(entry->GetIconGuid(), c.icon);
    EXPECT_EQ(entry->DefaultPrefix(), HWxUtil::LoadHWxMessage(c.prefix));
    // A reference converted to another kind of geometry is empty, so exactly one of these three
    // expects true in each row.
    EXPECT_EQ(entry->IsWorkPlaneType(), bool(UloRef<QNxPlane>(c.node)));
    EXPECT_EQ(entry->IsWorkAxisType(), bool(UloRef<QNxLine3>(c.node)));
    EXPECT_EQ(entry->IsWorkPointType(), bool(UloRef<QNxPoint3>(c.node)));
  }
}

TEST_F(WorkFeatures, OfACoordinateSystemAreCalledAfterIt) {
  UloRef<KVxEntryBase> system(Ulo::New<KVxUCSEntry>(part->GetBrowserSegment(), root, Make<QNxUCS>()));
  // The first number is a sum of axis bits, 1 for X, 2 for Y and 4 for Z. So 4 goes with the
  // message of the Z axis, 5 with that of the XZ plane, 6 with the YZ plane and 7 with the center
  // point, as in the origin cases above.
  const std::pair<uint32_t, uint32_t> names[] = {{1, 0x604B2CF1}, {2, 0x604B2CF2}, {3, 0x604B2CEE}, {4, 0x604B2CF3},
                                                 {5, 0x604B2CF0}, {6, 0x604B2CEF}, {7, 0x604B2CF4}};
  for (const auto& [axes, message] : names) {
    // The node is a plane for all seven flags, which shows that the name comes from the flag and
    // not from the kind of geometry.
    const UloRef<QNxPlane> plane = Plane(WrgVector3d::kZAxis);
    plane->SetBrowserLabel(L"Work Plane7");
    const UloRef<KVxCGEntry> entry = EntryOf(plane);
    EXPECT_TRUE(entry->CanRename(anywhere));
    plane->SetGeomFlag(axes);
    entry->StartObservingEntry(system);
    // With no name to put in front, the entry must keep its own label.
    system->Text(L"");
    Touch(entry);
    EXPECT_EQ(entry->Text(anywhere), L"Work Plane7");
    system->Text(L"UCS1");
    Touch(entry);
    EXPECT_EQ(entry->Text(anywhere), L"UCS1: " + HWxUtil::LoadHWxMessage(message));
    // The name is now derived from the system, so it can no longer be edited on the entry.
    EXPECT_FALSE(entry->CanRename(anywhere));
  }
}

TEST_F(WorkFeatures, FollowTheNameOfTheirCoordinateSystem) {
  const UloRef<QNxUCS> system = Make<QNxUCS>();
  // The system needs an entry too, since it is from there that the plane's entry gets the first
  // half of its text.
  ASSERT_TRUE(Ask(system));
  const UloRef<QNxPlane> plane = Plane(WrgVector3d::kZAxis);
  plane->SetGeomFlag(QNxGeometry::kSystemX | QNxGeometry::kSystemY);
  // The dependency is the only link made here; unlike in the test before, nobody tells the entry
  // what to observe.
  plane->DependOn(system);
  const UloRef<KVxCGEntry> element = EntryOf(plane);
  // The second round shows that the entry still follows after it has been renamed once without a
  // Touch.
  for (const wchar_t* name : {L"UCS1", L"Table"}) {
    system->SetBrowserLabel(name);
    Touch(element);
    EXPECT_EQ(element->Text(anywhere), name + std::wstring(L": XY Plane"));
    system->SetBrowserLabel(L"Fixture");
    EXPECT_EQ(element->Text(anywhere), L"Fixture: XY Plane") << "at once";
  }
}

TEST_F(WorkFeatures, TellWhereTheyComeFrom) {
  const UloRef<QNxPlane> plane = Plane(WrgVector3d::kZAxis);
  plane->SetBrowserLabel(L"Datum");
  const UloRef<KVxCGEntry> entry = EntryOf(plane);
  EXPECT_FALSE(entry->HasValidCrossRefCache());
  const UloRef<QNxCrossReferenceAttr> source(Ulo::New<QNxCrossReferenceAttr>(plane.Segment(), plane));
  // The first string is put behind the label as it stands, and the parts of the path are joined by
  // colons for the tooltip: "Frame:1" and "Plane2" give "Frame:1:Plane2".
  source->SetCache({L" (Frame:1)", {{0, {}, {L"Frame:1", L"Plane2"}}}});
  EXPECT_TRUE(entry->HasValidCrossRefCache());
  EXPECT_EQ(entry->Text(anywhere), L"Datum (Frame:1)");
  // The suffix is for display only; an edit of the name must start from the bare label.
  EXPECT_EQ(entry->EditableText(anywhere), L"Datum");
  EXPECT_EQ(entry->IconTooltip(anywhere), L"Frame:1:Plane2");
  // An empty cache counts as none, although the attribute is still there.
  source->SetCache({});
  EXPECT_FALSE(entry->HasValidCrossRefCache());
}

TEST_F(WorkFeatures, AreDimmedWhileTheSceneHidesThem) {
  const UloRef<QNxPlane> plane = Plane(WrgVector3d::kZAxis);
  const UloRef<YLxWorkplaneNode> node = YLxWorkplaneNode::BuildSceneNode(part->GetPart(), plane);
  const UloRef<KVxCGEntry> entry = EntryOf(plane), axis = EntryOf(Axis(WrgVector3d::kZAxis));
  const LHxContext context = Below(root);
  // The icons are remembered and compared with each other, so the test does not depend on
  // particular indices.
  const uint32_t lit = entry->Icon(context);
  EXPECT_EQ(entry->GetIconContext(context), LHx::E_Normal);

  node->SetVisible(false);
  Touch(entry);
  const uint32_t dimmed = entry->Icon(context);
  EXPECT_NE(dimmed, lit);
  EXPECT_EQ(entry->GetIconContext(context), LHx::E_Dimmed);
  node->SetVisible(true);
  Touch(entry);
  EXPECT_EQ(entry->Icon(context), lit);

  const UloRef<TQxGroupNode> scene = part->GetSceneRoot();
  // The attribute sits at the scene root and the plane's own node stays visible, so this is a
  // second way of being hidden. The entry is not touched afterwards and has to notice it by
  // itself. The axis keeps its normal icon, as the attribute concerns work planes only.
  scene->MakeAttributeStack()->Push(
      UloRef<TQxOccSpecAttribute>(Ulo::New<YLxWorkplaneNodeVisAttribute>(scene.Segment(), false)));
  EXPECT_EQ(entry->Icon(context), dimmed);
  EXPECT_EQ(entry->GetIconContext(context), LHx::E_Dimmed);
  EXPECT_EQ(axis->GetIconContext(context), LHx::E_Normal);

  EXPECT_TRUE(entry->ShouldDisplay(context));
  // Filtering is apart from dimming: a dimmed entry is still displayed, a filtered one is not.
  part->GetDefaultArrangement()->SetFiltered(0x604B2BE2, true);
  EXPECT_FALSE(entry->ShouldDisplay(context));
}

TEST_F(WorkFeatures, EndWithTheirNode) {
  const UloRef<QNxPlane> plane = Plane(WrgVector3d::kZAxis);
  const UloRef<KVxCGEntry> entry = EntryOf(plane);
  // Counted after the entry exists, so that deleting the node must take away exactly one row.
  const size_t rows = root->Children(anywhere).size();
  Ulo::Delete(plane);
  // Holding a reference does not keep the entry alive; the reference turns empty when the entry
  // goes.
  EXPECT_FALSE(entry);
  EXPECT_EQ(root->Children(anywhere).size(), rows - 1);
}

TEST_F(WorkFeatures, OfOlderPartsFindTheirPlaceInTheOrigin) {
  // Each pair has the revision of KVxCGEntry and the version of KvRVSegment that the part is
  // opened with.
  const std::pair<uint16_t, uint32_t> revisions[] = {{0, 99}, {1, 129}};
  for (const auto& [revision, version] : revisions) {
    const UloRef<QNxPlane> plane = Plane(WrgVector3d::kYAxis);
    // The number is kept instead of the reference, because the entry is looked up in the part
    // again after it has been opened in its older form.
    const uint32_t id = EntryOf(plane)->GetObjectId();
    // The entry is not touched after this, so what it holds says nothing of the origin. It has to
    // find its kind from the node after loading, and the normal along Y makes it the XZ plane.
    plane->MarkAsBaseGeometry(true);  // which the entry has not heard of
    OpenOlder(
        part,
        {{L"KvBrowserSegment", {{"KVxCGEntry", revision}}, part->GetBrowserSegment()->GetType()->HighestVersion()},
         {L"KvRVSegment", {}, version}});
    const UloRef<KVxCGEntry> entry(part->GetBrowserSegment()->Find(id));
    ASSERT_TRUE(entry);
    EXPECT_EQ(entry->GetKind(), KVxCGEntry::E_XZPlane) << revision;
    // These members of the fixture belong to the part as it was before, and the next round needs
    // the current ones.
    manager = part->GetEntryManager();
    root = UloRef<KVxPartEntry>(part->GetBrowserRoot());
  }
}
