/*
 * Runs the general pre-preview and then, for a parting-line draft, adds the line's wires to the
 * packet. TakePartingLine brings the chosen split tool's line up to date, and WiresOf turns it
 * into a wire set.
 */
#include "Request/Taper/FaceDraftPrePreview.h"

#include "hwx/HWxResultMessageParent.h"
#include "qn/feature/QNxFeaturePreviewPacket.h"

namespace {
// Null gives null, and a line with a set of its own gives that. Otherwise the single wires are
// gathered into a new set in the line's fragment.
UloRef<QNxWireSet> WiresOf(const UloRef<QNxWireDriver>& line) {
  if (!line || line->GetWireSet()) return line ? line->GetWireSet() : UloRef<QNxWireSet>();
  const auto set = QNx::Make<QNxWireSet>(line->GetFragment());
  const auto collector = QNx::Make<QNxStateCollector>(line->GetFragment(), set);
  for (const UloRef<QNxWire>& wire : line->GetWires()) collector->Add(wire);
  return set;
}
}  // namespace

HWxResult RQxFaceDraftPrePreviewRequest::_Execute(GZxSceneDoc* document) {
  HWX_TRY(YLxFeaturePrePreviewRequest::_Execute(document));
  auto* packet = dynamic_cast<QNxTaperEdgePreviewPacket*>(GetPacket());
  // Another packet or draft type is no failure: the base's work is then all there is.
  if (!packet || !data_ || data_->GetDraftType() != FaceDraftData::E_PartingLine) return {};
  UloRef<QNxWireDriver> line;
  HWX_TRY(TakePartingLine(document, line));
  packet->SetPartingLineWireSet(WiresOf(line));
  packet->SetFixedObjectType(QNxTaperFixedObjectTypeEnum::E_PartingLine);
  return {};
}

// A sketch path that can't be made at present leaves the one that there was.
HWxResult RQxFaceDraftPrePreviewRequest::TakePartingLine(GZxSceneDoc* document, UloRef<QNxWireDriver>& line) {
  switch (data_->GetSplitTool()) {
    case FaceDraftData::E_Path2d:
      if (data_->HasPathRequest()) {
        const HWxResultMessageParent quiet;
        (void)data_->GetPathRequest()->Execute(document);
        data_->SetPath(data_->GetPath());
      }
      line = data_->GetPath();
      break;
    case FaceDraftData::E_Path3d:
      if (data_->HasPath3dRequest()) {
        // Unlike the 2D path, a failure here ends the request, and the packet gets no wire set.
        HWX_TRY(data_->GetPath3dRequest()->Execute(document));
        data_->SetPath3(data_->GetPath3());
      }
      line = data_->GetPath3();
      if (line) HWX_TRY(line->Compute(nullptr));
      break;
    case FaceDraftData::E_FaceEdges: {
      const auto& request = data_->GetFaceEdgesRequest();
      if (request) (void)request->Execute(document);
      line = request ? request->GetProfile3d() : data_->GetProfile3();
      // Only a line that comes from the request is computed here; a stored profile is used as it
      // stands.
      if (request && line) HWX_TRY(line->Compute(nullptr));
      break;
    }
    default:
      break;
  }
  return {};
}
