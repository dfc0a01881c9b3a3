/*
 * Switches work on a part's flat pattern on and off, sending a change event to observers and a
 * notice to the client each time. The two flags are the whole state, and the kernel flag counts
 * only while the mode is active.
 */
#include "Main/EditModes/KVxFlatPatternEditCtx.h"

#include "Main/Document/KVxPartDoc.h"
#include "Main/KVxSVxClientContext.h"
#include "gz/SVxApp.h"
#include "qn/part/QNxIFxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/YLxObservers.h"

static void Announce(KVxPartDoc* document, bool entering) {
  TellClient(&KVxSVxClientContext::EnvironmentChanged, document, KVxSVxClientContext::E_FlatPatternEdit, entering);
}

KVxFlatPatternEditCtx::KVxFlatPatternEditCtx(KVxPartDoc* document) : YLxCommandCtx(document), document_(document) {}

bool KVxFlatPatternEditCtx::Activate(bool kernel) {
  auto* part = FindInterface<IFxPart>(Ulo::InterfaceSet(document_->GetPart()), HWxGuidForIFxPart());
  const UloRef<QNxPart> flat = part ? part->GetFlatPatternPart() : nullptr;
  // Left before any event or notice is sent, so a failed call goes unnoticed.
  if (!flat) return false;
  const YLxChangeEditObjectEvent event(SVxApp::Get(), YLxChangeEditObjectEvent::kFlatPatternEdited,
                                       OWxPathedObject(flat, 0), document_);
  // Stays in scope until the function returns, thus around the change of the flags.
  UloNotifyOf change(event);
  Announce(document_, true);
  active_ = true;
  kernel_ = kernel;
  return true;
}

bool KVxFlatPatternEditCtx::Detach(bool) {
  const YLxChangeEditObjectEvent event(SVxApp::Get(), YLxChangeEditObjectEvent::kNothingEdited, UloRef<QNxSketch>(),
                                       document_);
  UloNotifyOf change(event);
  // Cleared before the client is told, so that IsEnabled already answers false during that call.
  active_ = false;
  Announce(document_, false);
  return true;
}

// Nothing is stored here: the answer is the design unit that the document has at the moment.
UloRef<QNxPart> KVxFlatPatternEditCtx::GetPart() const { return UloRef<QNxPart>(document_->GetDesignUnit()); }
