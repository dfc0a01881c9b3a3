/*
 * Puts an imported triangle mesh into a part, both as database nodes and as scene nodes, in two
 * requests. The first makes an empty folder and its group node, and these two are inputs of the
 * second, which makes the feature below them. The feature request checks its arrays, has them
 * split into connected pieces and passes the facets of each piece to MakeBody. Body nodes and
 * display meshes gather in members on the way, and are registered together with the feature and
 * its bodies once all pieces are done.
 */
#include "Request/Mesh/MeshFeatureReq.h"

#include "gz/GZxRenderingStyle.h"
#include "gz/GZxSceneDoc.h"
#include "gz/OWxStylesManager.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxPartResultUtil.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxIFxObjects.h"
#include "qn/part/QNxIFxPart.h"
#include "tq/TQxAttributes.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloNotifier.h"
#include "yl/YLxRequestUtil.h"
#include "zo/mesh/ZOxMeshHandlingLogger.h"
#include "zo/mesh/ZOxMeshUtil.h"

namespace {
constexpr HWxSource Fail{"Request/MeshFeatureReq"};
// The number that goes with a code differs at each failing check here, so the pair tells which
// check it was.
constexpr uint32_t kNoGroup = 0xE04B63FB, kNoMesh = 0xE04B63FA, kNoPart = 0xE04B638C;
// These are bits to be combined: a shown group is 0x2 | 0x8 = 0xA, while a feature has 0x1 alone.
enum MeshFlag : uint32_t { kFeature = 0x1, kGroup = 0x2, kGroupIsShown = 0x8 };

// Leaves the component as it was when the design unit offers no part interface.
HWxResult FindComponent(GZxSceneDoc* document, UloRef<QNxComponent>& component) {
  auto* part = FindInterface<IFxPart>(Ulo::InterfaceSet(document->GetDesignUnit()), HWxGuidForIFxPart());
  if (!part) return Fail(kNoPart, 101);
  component = part->GetPart();
  return {};
}

// The browser lists it from now on.
void Announce(const UloRef<QNxNode>& node, const QNxNodes& children) {
  const UloRef<QNxComplexTemplate> source = node->GetFragment()->GetContainer();
  const auto type = reinterpret_cast<uint64_t>(node.TypeOf());
  UloNotifier::NotifyOf(QNxNodeEvent(source, node, type, children, QNx::kNodeChanged, true), UloNotifier::kPre);
}

// Lines have points of doubles.
void Points(YLxLine& line, const wchar_t* key, std::vector<HQxPoint3f>& points) {
  // The points go through a list of doubles both ways. From float to double nothing is lost; on
  // the way back a value that has no exact float is rounded.
  std::vector<WrgPoint3d> wide;
  wide.reserve(points.size());
  for (const HQxPoint3f& p : points) wide.emplace_back(p.x, p.y, p.z);
  line(key, wide);
  // When the line is being written, the mesh keeps its own floats and only the copy is used.
  if (!line.IsReading()) return;
  points.clear();
  points.reserve(wide.size());
  // The cast has to be explicit, because a braced list does not accept a double where a float is
  // wanted.
  const auto narrow = [](double value) { return static_cast<float>(value); };
  for (const WrgPoint3d& p : wide) points.push_back({narrow(p.x), narrow(p.y), narrow(p.z)});
}

// Passes colours as one flat list with four numbers for each, in the order red, green, blue,
// alpha. Two colours make eight numbers.
void Colors(YLxLine& line, const wchar_t* key, std::vector<HQxColor>& colors) {
  std::vector<float> parts;
  for (const HQxColor& c : colors) parts.insert(parts.end(), {c.red, c.green, c.blue, c.alpha});
  line.IfAny(key, parts);
  if (!line.IsReading()) return;
  colors.clear();
  // Only whole colours are taken: with 10 numbers the loop stores those at 0 and 4, and stops at 8
  // because 12 is more than 10.
  for (size_t i = 0; i + 4 <= parts.size(); i += 4) {
    colors.push_back({parts[i], parts[i + 1], parts[i + 2], parts[i + 3]});
  }
  // Numbers left over, such as the last 2 of 10, are reported through the line, since this
  // function returns nothing.
  if (parts.size() % 4) line.Try(Fail(kNoMesh, 111));
}
}  // namespace

// The component comes from the document, as the keys of this request hold only the name. It is set
// before the base class takes the line.
HWxResult RQxMeshGroupCreateRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  HWX_TRY(FindComponent(document, component_));
  return YLxChildRequest::InitFromTranscript(document, line);
}

HWxResult RQxMeshGroupCreateRequest::_Execute(GZxSceneDoc*) {
  if (!component_) return Fail(kNoGroup, 121);
  const UloRef<QNxFragment> fragment = component_->GetFragment();
  folder_ = QNx::Make<QNxMeshFolder>(fragment, 0);
  // The folder exists by now, so GetMeshGroup() gives one even when the scene node cannot be made.
  // Go by the result, not by the folder.
  node_ = TQxMeshGroupNode::BuildSceneNode(component_, folder_);
  if (!node_) return Fail(kNoGroup, 122);
  // The last argument is the facet count, which is 0 because the folder has no mesh yet.
  node_->GetAttributeStack()->Push(
      UloRef<YLxMeshFeatureAttr>(Ulo::New<YLxMeshFeatureAttr>(node_.Segment(), kGroup | kGroupIsShown, 0)));
  QNxBrowserUtil::MakeBrowserVisible(folder_, nullptr, name_, QNxBrowserUtil::GetStopNode(fragment),
                                     QNxBrowserUtil::eBefore);
  node_->Invalidate(true, 5);
  Announce(folder_, folder_->GetChildren());
  // The folder goes before its node, the same order in which the feature request passes the two as
  // inputs.
  YLxRequestUtil::RegisterRefs({folder_, node_});
  return {};
}

// Hands over to the constructor below with no colours and no facet groups, and with the binding
// for a single appearance.
RQxMeshFeatureCreateRequest::RQxMeshFeatureCreateRequest(
    const UloRef<QNxComponent>& component, const std::wstring& name, const UloRef<QNxMeshFolder>& folder,
    const UloRef<TQxMeshGroupNode>& groupNode, const std::vector<HQxPoint3f>& vertices, const Indices& indices,
    const std::vector<HQxVector3f>& normals, const Indices& normalIndices, const TextureSets& textureSets,
    const Indices& facetTextureSets, const Indices& textureIndices, int32_t appearanceIndex, const Indices& wire,
    const UloRef<GZxRenderingStyle>& style, bool duplicateVerticesRemoved, uint32_t facets,
    HQxDrawTarget::ENormalBinding normalBinding)
    : RQxMeshFeatureCreateRequest(component, name, folder, groupNode, vertices, indices, normals, normalIndices, {},
                                  textureSets, facetTextureSets, textureIndices, {}, wire, duplicateVerticesRemoved,
                                  facets, normalBinding, HQxDrawTarget::E_SingleAppearance) {
  // These two are set in the body because a constructor that delegates cannot initialise members
  // as well.
  appearanceIndex_ = appearanceIndex;
  style_ = style;
}

// Starts from the default constructor, so the style stays null and the appearance index stays -1.
// Color() then takes the colours from the mesh.
RQxMeshFeatureCreateRequest::RQxMeshFeatureCreateRequest(
    const UloRef<QNxComponent>& component, const std::wstring& name, const UloRef<QNxMeshFolder>& folder,
    const UloRef<TQxMeshGroupNode>& groupNode, const std::vector<HQxPoint3f>& vertices, const Indices& indices,
    const std::vector<HQxVector3f>& normals, const Indices& normalIndices, const std::vector<HQxColor>& colors,
    const TextureSets& textureSets, const Indices& facetTextureSets, const Indices& textureIndices,
    const std::vector<int32_t>& facetGroups, const Indices& wire, bool duplicateVerticesRemoved, uint32_t facets,
    HQxDrawTarget::ENormalBinding normalBinding, HQxDrawTarget::EColorBinding colorBinding)
    : RQxMeshFeatureCreateRequest() {
  component_ = component;
  name_ = name;
  folder_ = folder;
  groupNode_ = groupNode;
  // The arrays are matched by position, so this order has to follow that of MeshArrays. Several
  // have the same type, and a swap of those would still compile.
  mesh_ = {vertices,         indices,        normals,     normalIndices, colors,      textureSets,
           facetTextureSets, textureIndices, facetGroups, normalBinding, colorBinding};
  wire_ = wire;
  duplicateVerticesRemoved_ = duplicateVerticesRemoved;
  facets_ = facets;
}

// One list of keys serves both directions: the line either writes the members or fills them.
void RQxMeshFeatureCreateRequest::Inputs(YLxLine& line) {
  line(L"MeshGroup", folder_);
  line(L"MeshGroupNode", groupNode_);
  Points(line, L"VertexArray", mesh_.vertices);
  line(L"IndexArray", mesh_.indices);
  // Normals take the same way through doubles as the vertices.
  Points(line, L"NormalArray", mesh_.normals);
  line.IfAny(L"NormalIndexArray", mesh_.normalIndices);
  Colors(line, L"ColorArray", mesh_.colors);
  line(L"NormalBinding", mesh_.normalBinding);
  line(L"ColorBinding", mesh_.colorBinding);
  line(L"NumFacets", facets_);
  line.IfAny(L"MeshBodyName", name_);
  line.OfAny(L"RenderStyle", style_);
  line.IfAny(L"MeshWire", wire_);
  line.IfAny(L"MeshComponent", component_);
}

HWxResult RQxMeshFeatureCreateRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  HWX_TRY(FindComponent(document, component_));
  return YLxChildRequest::InitFromTranscript(document, line);
}

HWxResult RQxMeshFeatureCreateRequest::_Execute(GZxSceneDoc* document) {
  // All inputs are checked before anything is made, so a mesh that is not sound or has no facets
  // leaves nothing behind.
  if (!component_ || !folder_ || !mesh_.IsSound() || mesh_.CountFacets() == 0) return Fail(kNoMesh, 131);
  // The member now holds the copy that belongs to this document, and Color() below uses that one.
  if (style_) style_ = UloRef<GZxRenderingStyle>(document->GetLocalStylesManager()->CopyStyle(style_));
  // This is the facet count that came with the inputs, whereas the check above counts from the
  // arrays.
  feature_ = QNx::Make<QNxMeshFeature>(component_->GetFragment(), facets_);
  const auto node = TQxMeshFeatureNode::BuildSceneNode(groupNode_, feature_);
  if (!node) return Fail(kNoMesh, 132);
  Color(node);

  auto* context = FindInterface<IFxMeshContext>(Ulo::InterfaceSet(component_), HWxGuidForIFxMeshContext());
  if (!context) return Fail(kNoMesh, 133);
  ZOxMeshHandlingLogger::DumpSeparatedData(folder_->GetBrowserLabel(), mesh_.CountFacets());
  // Of these results only the facet lists are used further on. Two tetrahedra that do not touch
  // have 8 facets and give two lists of 4, hence two bodies.
  std::vector<std::vector<HQxPoint3f>> positions;
  std::vector<Indices> pieces, vertexMaps, facets;
  if (!ZOxMeshUtil::SeparateMesh(context->GetRozaVozadContext(), mesh_.vertices, mesh_.indices, positions, pieces,
                                 vertexMaps, facets)
           .IsOk()) {
    return Fail(kNoMesh, 134);
  }
  ZOxMeshHandlingLogger::StartSeparation();
  // The feature is entered before its bodies, because MakeBody adds each body under the node id of
  // this feature. Without a manager both steps are left out.
  if (auto bodies = XTxPartResultUtil::GetBodyManager(Ulo::DatabaseOf(feature_), true)) {
    bodies->AddMeshFeature(feature_->GetNodeId());
  }
  // The picker works on the whole mesh, so a piece is described by nothing more than its list of
  // facets.
  MeshPicker picker(mesh_);
  // The first piece that fails ends the request, before the feature has been put into the folder.
  for (const Indices& piece : facets) HWX_TRY(MakeBody(node, picker.Take(piece)));

  folder_->AddChild(feature_);
  folder_->MakeChildBrowserVisible(feature_, name_);
  Announce(feature_, {});
  // The order is the feature, the body nodes, the display meshes and then the bodies. Nodes and
  // meshes stand in the order in which the pieces were made.
  std::vector<UloRef<UloIDed>> made{feature_};
  made.insert(made.end(), nodes_.begin(), nodes_.end());
  made.insert(made.end(), meshes_.begin(), meshes_.end());
  made.insert(made.end(), feature_->GetMeshBodies().begin(), feature_->GetMeshBodies().end());
  YLxRequestUtil::RegisterRefs(made);
  ZOxMeshHandlingLogger::FinishSeparation();
  ZOxMeshHandlingLogger::Dump();
  return {};
}

// A style outranks colours in the mesh. With a style and index 3 the node gets both; with colours
// and no style it is told to use the colours, and an index is ignored.
void RQxMeshFeatureCreateRequest::Color(const UloRef<TQxMeshFeatureNode>& node) const {
  const UloRef<YLxMeshFeatureAttr> facts(Ulo::New<YLxMeshFeatureAttr>(node.Segment(), kFeature, facets_));
  // True only when neither a style nor a colour binding says how the mesh looks. A mesh of one
  // appearance has a binding of its own, so it gives false even without a style.
  facts->SetAsMeshFeature(!style_ && mesh_.colorBinding == HQxDrawTarget::E_NoColor);
  node->MakeAttributeStack()->Push(facts);
  node->SetColor(style_, !style_ && !mesh_.colors.empty());
  if (style_ && appearanceIndex_ != -1) node->SetAppearanceIndex(appearanceIndex_);
}

// Makes one body with one scene node for a connected piece, and one display mesh for each part of
// it. The parts come by value so that their arrays can be moved on instead of copied.
HWxResult RQxMeshFeatureCreateRequest::MakeBody(const UloRef<TQxMeshFeatureNode>& featureNode,
                                                std::vector<MeshArrays::Part> parts) {
  const UloRef<QNxMeshBody> body = feature_->CreateMeshBody();
  if (!body) return Fail(kNoMesh, 141);
  const UloRef<TQxMeshBodyNode> node = TQxMeshBodyNode::BuildSceneNode(featureNode, body);
  if (!node) return Fail(kNoMesh, 142);
  node->DuplicateVerticesRemoved(duplicateVerticesRemoved_);
  nodes_.push_back(node);
  for (MeshArrays::Part& part : parts) {
    // The display meshes are made in the segment of the group node that the request was given.
    const UloRef<TQxDisplayListIndexedMesh> mesh(Ulo::New<TQxDisplayListIndexedMesh>(groupNode_.Segment()));
    mesh->SetMesh(std::move(part.mesh));
    // Only the mesh was moved out of the part, so its facet group can still be read.
    node->Add(mesh, part.facetGroup);
    meshes_.push_back(mesh);
  }
  node->Invalidate(true, 2);
  // The bounding box is asked for after the loop, when all meshes of the node are in it.
  if (auto bodies = XTxPartResultUtil::GetBodyManager(Ulo::DatabaseOf(feature_), true)) {
    bodies->AddMeshBody(feature_->GetNodeId(), body->GetNodeId(), node->GetBoundingBox());
  }
  return {};
}
