/*
 * Runs mesh requests against a part document and checks what comes out: the bodies and scene
 * nodes, the stored file, undo, replay, colours and fitted faces. Most tests start from the same
 * small mesh of two separate squares, which they alter where a case needs it, and send it through
 * a fixture that first makes a mesh group and then the mesh feature inside it. The finished create
 * request is also the way to the results, since the tests read the feature, its bodies and its
 * nodes from it. Refusals are told apart by their code or line.
 */
#include <cmath>
#include <filesystem>

#include "Request/Mesh/FitMeshFaceReq.h"
#include "Request/Mesh/MeshColorReq.h"
#include "Request/Mesh/MeshFeatureReq.h"
#include "gz/GZxDesignViewManager.h"
#include "qn/part/QNxPart.h"
#include "support/Bodies.h"
#include "support/Colors.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "tq/TQxSceneTagMap.h"

namespace {
// Stands in the list of texture sets per facet for a facet that has no texture.
constexpr uint32_t kNone = MeshArrays::kNone;

// Two squares that don't touch, of two triangles each.
MeshArrays Squares() {
  // The corners of a square run round it, so 0 1 2 and 0 2 3 share the diagonal 0-2. The second
  // square uses only vertices 4 to 7, so no index joins the two pieces. The single normal has no
  // index list; tests that need more normals add both.
  MeshArrays mesh;
  for (const float x : {0.f, 5.f}) {
    for (const auto& [dx, dy] : {std::pair(0.f, 0.f), {1.f, 0.f}, {1.f, 1.f}, {0.f, 1.f}}) {
      mesh.vertices.push_back({x + dx, dy, 0});
    }
  }
  mesh.indices = {0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7};
  mesh.normals = {{0, 0, 1}};
  return mesh;
}

struct MeshFeatures : testing::Test {
  using Create = SmartPtr<RQxMeshFeatureCreateRequest>;

  // Takes two requests, because a mesh feature needs a group to stand in. If the group fails, that
  // result is returned and made stays untouched. Each call adds another group named Scan, also
  // when the mesh itself is then refused.
  static HWxResult Make(KVxPartDoc* document, const MeshArrays& mesh, Create* made = nullptr) {
    SmartPtr<RQxMeshGroupCreateRequest> group = new RQxMeshGroupCreateRequest(document->GetPart(), L"Scan");
    HWX_TRY(document->ProcessChangeRequest(group));
    return MakeIn(*group, document, mesh, made);
  }
  static HWxResult MakeIn(const RQxMeshGroupCreateRequest& group, KVxPartDoc* document, const MeshArrays& mesh,
                          Create* made = nullptr) {
    // The empty argument after the facet groups is the place of a style;
    // KeepALookThatCameFromAnotherDocument fills it. The facet count is passed beside the indices
    // and has to be taken from the same mesh.
    Create create = new RQxMeshFeatureCreateRequest(
        document->GetPart(), L"Bracket", group.GetMeshGroup(), group.GetMeshGroupNode(), mesh.vertices, mesh.indices,
        mesh.normals, mesh.normalIndices, mesh.colors, mesh.textureSets, mesh.facetTextureSets, mesh.textureIndices,
        mesh.facetGroups, {}, false, static_cast<uint32_t>(mesh.CountFacets()), mesh.normalBinding, mesh.colorBinding);
    // Handed over before the request runs, so the caller holds it even after a failure. What it
    // made may be read only once the result is known to be good, hence the ASSERT_OK around the
    // calls that pass made.
    if (made) *made = create;
    return document->ProcessChangeRequest(create);
  }

  // The test framework builds a new fixture for each test, so no test sees the meshes or styles of
  // another.
  Part part;
};
}  // namespace

TEST_F(MeshFeatures, BecomeABodyForEachPiece) {
  Create made;
  ASSERT_OK(Make(part, Squares(), &made));
  ASSERT_EQ(made->GetMeshFeature()->GetMeshBodies().size(), 2u);
  ASSERT_EQ(made->GetMeshNodes().size(), 2u);
  ASSERT_EQ(made->GetIndexedMesh().size(), 2u);
  // Each piece keeps just its own vertices, counted from zero again: 4 5 6 4 6 7 in the whole mesh
  // becomes 0 1 2 0 2 3 here.
  const auto& second = made->GetIndexedMesh()[1]->GetMesh();
  EXPECT_EQ(second.positions, (std::vector<HQxPoint3f>{{5, 0, 0}, {6, 0, 0}, {6, 1, 0}, {5, 1, 0}}));
  EXPECT_EQ(second.indices, (MeshArrays::Indices{0, 1, 2, 0, 2, 3}));
  EXPECT_EQ(made->GetMeshNodes()[0]->GetBoundingBox(), BBox({0, 0, 0}, {1, 1, 0}));
  const std::string tree = ShownTree(part);
  EXPECT_NE(tree.find("Scan"), std::string::npos) << tree;
  EXPECT_NE(tree.find("Bracket"), std::string::npos) << tree;

  const auto make = [](KVxPartDoc* document) { return Make(document, Squares()); };
  // Make sends two requests, so the group and the mesh are given to ExpectUndone one at a time.
  // The mesh then needs a group that stays, which is why a second one is made outside that check.
  SmartPtr<RQxMeshGroupCreateRequest> group = new RQxMeshGroupCreateRequest(part->GetPart(), L"Scan");
  ExpectUndone(part, [&](KVxPartDoc* document) { return document->ProcessChangeRequest(group); });
  group = new RQxMeshGroupCreateRequest(part->GetPart(), L"Scan");
  ASSERT_OK(part->ProcessChangeRequest(group));
  ExpectUndone(part, [&](KVxPartDoc* document) { return MakeIn(*group, document, Squares()); });
  ExpectStored(part);
  ExpectReplays(part, make);
}

TEST_F(MeshFeatures, StandInTheFileOnce) {
  MeshArrays mesh;
  constexpr uint32_t kTriangles = 50000;
  // A strip in which each triangle shares two vertices with the next, so it is one connected
  // piece. The steadily rising z keeps all 50002 vertices distinct.
  for (uint32_t i = 0; i < kTriangles + 2; ++i)
    mesh.vertices.push_back({std::sin(1.f * i), std::cos(1.f * i), 0.1f * i});
  for (uint32_t i = 0; i < kTriangles; ++i) mesh.indices.insert(mesh.indices.end(), {i, i + 1, i + 2});
  // Saves first, so the size is that of the part as it is now. Taking the size before the mesh off
  // the size after it leaves out what an empty part costs.
  const auto savedSize = [&] {
    part.Save();
    return std::filesystem::file_size(part.File());
  };
  const auto before = savedSize();
  ASSERT_OK(Make(part, mesh));
  // Three floats per vertex and four bytes per index give 600024 + 600000 bytes. The factor leaves
  // about 30 percent for everything else, too little for a second plain copy of the arrays.
  EXPECT_LT(savedSize() - before, 1.3 * (12 * mesh.vertices.size() + 4 * mesh.indices.size()));
}

TEST_F(MeshFeatures, KeepWhatEachPartOfTheirFacetsUses) {
  MeshArrays mesh = Squares();
  // Facets 0 and 1 share group 4 but differ in texture set, while 2 and 3 have no texture and
  // differ in group. So both reasons for splitting a selection occur. The texture indices still
  // need an entry for each corner, and the zeros of the last two facets are mere filler.
  mesh.facetTextureSets = {0, 1, kNone, kNone};
  mesh.textureSets = {{{0, 0}, {1, 0}, {1, 1}}, {{9, 9}, {0, 0}, {1, 1}, {0, 1}}};
  mesh.textureIndices = {0, 1, 2, 1, 2, 3, 0, 0, 0, 0, 0, 0};
  mesh.facetGroups = {4, 4, 7, 6};
  mesh.normals = {{0, 0, 1}, {0, 0, -1}};
  mesh.normalIndices = {0, 0, 0, 1, 1, 1, 0, 0, 0, 0, 0, 0};
  mesh.colors = std::vector<HQxColor>(4);
  mesh.colors[3].red = 1;
  ASSERT_TRUE(mesh.IsSound());
  MeshPicker picker(mesh);
  const auto first = picker.Take({0, 1}), second = picker.Take({2, 3});
  ASSERT_EQ(first.size(), 2u);
  // Facet 1 has corners 0 2 3, so vertex 1 drops out and the rest are renumbered 0 1 2. Its
  // texture indices 1 2 3 pass over the {9, 9} of set 1, and its normal indices pick only the
  // second normal.
  EXPECT_EQ(first[1].facetGroup, 4);
  EXPECT_EQ(first[1].mesh.positions, (std::vector<HQxPoint3f>{{0, 0, 0}, {1, 1, 0}, {0, 1, 0}}));
  EXPECT_EQ(first[1].mesh.indices, (MeshArrays::Indices{0, 1, 2}));
  EXPECT_EQ(first[1].mesh.textureCoordinates, (std::vector<HQxTexCoord2>{{0, 0}, {1, 1}, {0, 1}}));
  EXPECT_EQ(first[1].mesh.normals, (std::vector<HQxVector3f>{{0, 0, -1}}));
  ASSERT_EQ(second.size(), 2u);
  // Facet 2 is in group 7 and facet 3 in group 6, yet 6 comes first: the parts don't follow the
  // order of the facets. The one colour kept is the fourth, that of facet 3.
  EXPECT_EQ(second[0].facetGroup, 6);
  EXPECT_EQ(second[0].mesh.colors, std::vector<HQxColor>{mesh.colors[3]});
  EXPECT_TRUE(second[0].mesh.textureCoordinates.empty());
}

TEST_F(MeshFeatures, ThatDontFitTogetherAreRefused) {
  // In turn: a vertex past the last one, 7; a triangle short of a corner; no triangles; an index
  // to a second normal where there is one; normal indices for 3 of 12 corners; and a texture set
  // for one of four facets.
  const std::function<void(MeshArrays&)> faults[] = {
      [](MeshArrays& mesh) { mesh.indices.back() = 8; },
      [](MeshArrays& mesh) { mesh.indices.pop_back(); },
      [](MeshArrays& mesh) { mesh.indices.clear(); },
      [](MeshArrays& mesh) { mesh.normalIndices.assign(12, 1); },
      [](MeshArrays& mesh) {
        mesh.normalIndices = {0, 0, 0};
      },
      [](MeshArrays& mesh) {
        mesh.textureSets = {{{0, 0}}};
        mesh.facetTextureSets = {0};
      },
  };
  for (const auto& spoil : faults) {
    SCOPED_TRACE(&spoil - faults);
    MeshArrays mesh = Squares();
    spoil(mesh);
    // A refused group would give another code, as the empty group request below shows, so this one
    // proves that the mesh was refused.
    EXPECT_EQ(Make(part, mesh).Code(), 0xE04B63FA);
  }
  Part other;
  SmartPtr<RQxMeshGroupCreateRequest> group = new RQxMeshGroupCreateRequest(other->GetPart(), L"Scan");
  ASSERT_OK(other->ProcessChangeRequest(group));
  EXPECT_EQ(MakeIn(*group, part, Squares()).Code(), 0xE04BF03B) << "the folder of another part";
  EXPECT_EQ(part->ProcessChangeRequest(new RQxMeshGroupCreateRequest).Code(), 0xE04B63FB);
  EXPECT_EQ(part->ProcessChangeRequest(new RQxMeshFeatureCreateRequest).Code(), 0xE04B63FA);
}

TEST_F(MeshFeatures, ShowAColorOrThoseOfTheirFacets) {
  AddStyles(part);
  const UloRef<GZxRenderingStyle> red = Style(part, L"Red");
  MeshArrays colored = Squares();
  colored.colors = std::vector<HQxColor>(8);
  Create plain, facets;
  ASSERT_OK(Make(part, Squares(), &plain));
  ASSERT_OK(Make(part, colored, &facets));
  const auto node = [](const Create& made) {
    return TQxDataUtil::GetSceneTagMap()->GetScene<TQxMeshFeatureNode>(made->GetMeshFeature());
  };
  // One request colours both features, so each step shows how the same choice affects a mesh with
  // colours and one without.
  const auto color = [&](const std::wstring& name) {
    return part->ProcessChangeRequest(
        new KVxMeshColorChangeReq({plain->GetMeshFeature(), facets->GetMeshFeature()}, name));
  };
  ASSERT_OK(color(L"Red"));
  EXPECT_EQ(node(plain)->GetColor(), red);
  ASSERT_OK(color(KVxMeshColorChangeReq::kAsFeature));
  EXPECT_EQ(node(plain)->GetColor(), red) << "has no colours of its own";
  EXPECT_TRUE(node(facets)->IsColoredAsFeature());
  // Clears the style as well as the facet colours, on both features.
  ASSERT_OK(color(KVxMeshColorChangeReq::kAsPart));
  EXPECT_FALSE(node(plain)->GetColor() || node(facets)->GetColor() || node(facets)->IsColoredAsFeature());

  EXPECT_EQ(color(L"Mauve").Code(), 0xE04B29C9);
  EXPECT_EQ(part->ProcessChangeRequest(new KVxMeshColorChangeReq({}, L"Red")).Code(), 0xE04B29C7);
  // Builds all it needs from the document it is given and captures nothing of this test, so it can
  // run on any document.
  ExpectReplays(part, [](KVxPartDoc* document) {
    Create made;
    HWX_TRY(Make(document, Squares(), &made));
    return document->ProcessChangeRequest(new KVxMeshColorChangeReq({made->GetMeshFeature()}, L"Red"));
  });
}

TEST_F(MeshFeatures, KeepALookThatCameFromAnotherDocument) {
  SmartPtr<RQxMeshGroupCreateRequest> group = new RQxMeshGroupCreateRequest(part->GetPart(), L"Scan");
  ASSERT_OK(part->ProcessChangeRequest(group));
  const MeshArrays mesh = Squares();
  Create made;
  {
    // The other document is gone before the colour is looked up, so the style must by then belong
    // to the part itself. AddStyles is never called on that part.
    Part other;
    AddStyles(other);
    made = new RQxMeshFeatureCreateRequest(part->GetPart(), L"Bracket", group->GetMeshGroup(),
                                           group->GetMeshGroupNode(), mesh.vertices, mesh.indices, mesh.normals,
                                           mesh.normalIndices, {}, {}, {}, -1, {}, Style(other, L"Red"), false,
                                           static_cast<uint32_t>(mesh.CountFacets()), mesh.normalBinding);
    ASSERT_OK(part->ProcessChangeRequest(made));
  }
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<TQxMeshFeatureNode>(made->GetMeshFeature());
  // Without this, two missing styles would compare equal on the next line and the test would pass
  // for nothing.
  ASSERT_TRUE(node->GetColor());
  EXPECT_EQ(node->GetColor(), Style(part, L"Red"));
  ExpectStored(part);
}

TEST_F(MeshFeatures, ShowADifferentColorInEachView) {
  AddStyles(part);
  MeshArrays colored = Squares();
  colored.colors = std::vector<HQxColor>(8);
  Create made;
  ASSERT_OK(Make(part, colored, &made));
  const UloRef<QNxMeshFeature> mesh = made->GetMeshFeature();
  auto& colors = *Ulo::StaticInterfaceSet()->Find<IFxPartDesignViewUtil>(HWxGuidForIFxPartDesignViewUtil());
  // A style wins; without one, isDefault tells the colour of the part from the colours of the
  // facets. A null view means the active one, as the checks after ActivateDesignView show.
  const auto shown = [&](const UloRef<GZxDesignView>& view) {
    const TQxScenePath path = TQxScenePath::To(TQxDataUtil::GetSceneTagMap()->GetScene<TQxMeshFeatureNode>(mesh));
    bool isDefault = false;
    const UloRef<GZxRenderingStyle> style = colors.GetBodyColor(part, path, view, isDefault);
    return style ? style->GetStyleName() : isDefault ? L"part" : L"facets";
  };
  const auto color = [&](const std::wstring& name) {
    return part->ProcessChangeRequest(new KVxMeshColorChangeReq({mesh}, name));
  };
  const UloRef<GZxDesignViewManager> views = part->GetDesignViewMgr();
  const UloRef<GZxDesignView> master = views->GetActiveDesignView(false), own = views->CreateDesignView(L"own");
  EXPECT_EQ(shown(master), L"facets");
  ASSERT_OK(color(L"Red"));
  views->ActivateDesignView(own);
  // Red was set while the master view was active, and the new view shows it too as long as it has
  // no colour of its own.
  EXPECT_EQ(shown(nullptr), L"Red");
  // The order matters: the undo after the loop takes back only the last choice, so the view
  // returns to the one before it, that of the part.
  const std::pair<std::wstring, std::wstring> cases[] = {
      {L"Green", L"Green"}, {KVxMeshColorChangeReq::kAsPart, L"part"}, {KVxMeshColorChangeReq::kAsFeature, L"facets"}};
  for (const auto& [name, expected] : cases) {
    ASSERT_OK(color(name));
    EXPECT_EQ(shown(nullptr), expected);
    EXPECT_EQ(shown(master), L"Red");
  }
  ASSERT_TRUE(part->Undo());
  EXPECT_EQ(shown(own), L"part");
}

TEST_F(MeshFeatures, GetFacesThatFitTheirFacets) {
  Create made;
  ASSERT_OK(Make(part, Squares(), &made));
  FitMeshFaceData data(part->GetPart());
  EXPECT_EQ(data.GetFittingTol(), L"0.0010 mm") << "in the units of the part";
  data.SetMeshBody(made->GetMeshFeature()->GetMeshBodies()[1]);
  // Sets the tolerance on each call, because data is shared by all the fits and would otherwise
  // keep a bad text such as near.
  const auto fit = [&](const FitMeshFaceData::Facets& facets, const wchar_t* tolerance = L"0.001 mm") {
    data.SetSelectedIndexVec(facets);
    data.SetFittingTol(tolerance);
    return part->ProcessChangeRequest(new KVxFitMeshFaceReq(&data));
  };
  EXPECT_EQ(fit({0, 1}, L"near").Line(), 103);
  EXPECT_EQ(fit({}).Line(), 112);
  // Facets count within the chosen body, not the whole mesh, so index 2 is out of range although
  // the mesh has four.
  EXPECT_EQ(fit({1, 2}).Line(), 112) << "there are only two";
  // Holds for the refused fits and also shows that the mesh feature itself is not listed among
  // these features.
  EXPECT_TRUE(part->GetPart()->GetAllFeatures().empty());

  ASSERT_OK(fit({0, 1}));
  const std::vector<UloRef<QNxBody>> bodies = part->GetPart()->GetBodies();
  ASSERT_FALSE(bodies.empty());
  EXPECT_EQ(bodies.back()->GetType(), OWx::eSurface);
  EXPECT_NEAR(MeasuresOf(bodies.back()).area, 1, 1e-6);
  // The second square spans x from 5 to 6, so its centre is at 5.5; a fit to the first body would
  // give 0.5.
  EXPECT_NEAR(MeasuresOf(bodies.back()).centre.x, 5.5, 1e-6);
  ExpectStored(part);

  const std::wstring rest =
      L" | MeshFacets = Uint32Vect 0 1 | MeshFitTol = String \"0.001 mm\" | MeshFitType = Int 31 |;";
  // The facets and the tolerance are those of the fit accepted above, so they don't explain the
  // refusal; the body reference is what differs.
  EXPECT_EQ(Replay(part, {L"Fit Mesh Face | MeshBody = UloRef 99.1" + rest}).Line(), 222);
  ExpectReplays(part, [](KVxPartDoc* document) -> HWxResult {
    Create mesh;
    HWX_TRY(Make(document, Squares(), &mesh));
    FitMeshFaceData data(document->GetPart());
    data.SetMeshBody(mesh->GetMeshFeature()->GetMeshBodies()[0]);
    data.SetSelectedIndexVec({0, 1});
    return document->ProcessChangeRequest(new KVxFitMeshFaceReq(&data));
  });
}
