// Makes a part of two features, changes a parameter, and prints the volume each time.
#include <iostream>

#include "Main/KVxApplet.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxSceneDoc.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"
#include "qn/body/QNxBody.h"
#include "qn/part/QNxPart.h"
#include "yl/feature/EditParameterRequest.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/body/Measure.h"

namespace {
// Prints what went wrong; false when something did.
bool IsDone(const HWxResult& result) {
  if (!result.IsOk()) std::cout << HWxText::ToUtf8(result.Text()) << '\n';
  return result.IsOk();
}

// A part has no body before its first feature, and a body none of its shape while that can't be computed.
void PrintVolume(const UloRef<QNxPart>& part) {
  for (const UloRef<QNxBody>& body : part->GetBodies()) {
    const zox::TopologyPtr shape = body->GetModelerBody().Topology();
    zox::Measures measures;
    if (shape && IsDone(zox::Measure(*shape, measures))) std::cout << measures.volume << " cm^3\n";
  }
}
}  // namespace

int main() {
  GZxDocManager& documents = *SVxUtil::GetDocManager();
  GZxIApplet* const applet = KVxAppletInterface();
  documents.AttachApplet(applet);
  GZxSceneDoc* const document = documents.NewDocument(documents.Templates().front().get());
  const UloRef<QNxPart> part(document->GetDesignUnit());

  // A request has a class, or is a line of a transcript.
  if (IsDone(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(part, 4, 2, 1)))) PrintVolume(part);
  const wchar_t* const shell =
      L"[{}] Create Shell | Thickness = String \"wall = 1 mm\" | Type = Int 0 | RemovedFaces = ENTITYVect @0,0,0.5 |;";
  if (IsDone(SVxUtil::GetTranscriptMgr()->ReplayLine(shell))) PrintVolume(part);
  if (IsDone(document->ProcessChangeRequest(new RQxEditParameterRequest(L"wall", L"2 mm")))) PrintVolume(part);
  IsDone(document->ProcessChangeRequest(new RQxEditParameterRequest(L"width", L"2 mm")));  // there is none

  documents.CloseDocument(document);
  documents.DetachApplet(applet);
}
