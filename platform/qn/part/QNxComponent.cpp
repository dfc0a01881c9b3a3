/*
 * Runs one update of a component: rolls its fragment, marks nodes if asked, lets QNxUpdate compute
 * up to the roll point, and then passes on what came of it. The body manager hears of a part
 * first, then the new bodies are announced, then the attributes of the context get the new nodes.
 * A failed result does not skip these steps.
 */
#include "qn/part/QNxComponent.h"

#include "hwx/HWxGuidForIFx.h"
#include "qn/body/IFxBodyManagerUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/compute/QNxComputeContext.h"
#include "qn/compute/QNxUpdate.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/node/QNxEvents.h"
#include "qn/node/QNxFragment.h"
#include "qn/part/QNxPart.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/Ulo.h"
#include "ulo/UloNotifier.h"
#include "ulo/UloStream.h"

ULO_REGISTER(QNxDesignUnit)
ULO_REGISTER(QNxComponent)

HWxResult QNxComponent::UpdateComponent(bool all, QNxComputeContext* given) {
  const UloRef<QNxComponent> self(this);
  const UloRef<QNxFragment> fragment = GetFragment();
  QNxComputeContext own;
  // Without a context from the caller, one that lives for this call takes its place.
  QNxComputeContext& context = given ? *given : own;
  const QNxComponentUpdateEvent event(self, context, QNx::kComponentUpdate);
  const UloNotifyOf updating(event);

  fragment->Roll(nullptr, false);
  QNxFeatureUtil::CutOff(fragment);
  if (all) {
    for (const UloRef<QNxNode>& node : fragment->GetNodes()) node->MarkEdited(true);
  }
  // Must be read before the update: if the next id is 40 here, the nodes from 40 on are those that
  // it made.
  const uint32_t firstNew = fragment->GetNextNodeId();
  HWxResult result;
  std::vector<UloRef<QNxBody>> newBodies;
  {
    // The new bodies are copied out, as the update object ends with this block, before the
    // fragment is rolled again.
    QNxUpdate update(fragment, context, GetRollPoint());
    result = update.Run();
    newBodies = update.NewBodies();
  }
  fragment->Roll(GetRollPoint(), false);
  context.SetChangedBodies(fragment->TakeChangedBodies());

  if (auto* bodies = Ulo::StaticInterfaceSet()->Find<IFxBodyManagerUtil>(HWxGuidForIFxBodyManagerUtil())) {
    if (const UloRef<QNxPart> part(self); part) bodies->PartUpdated(part, context);
  }
  for (const UloRef<QNxBody>& body : newBodies) QNxNodeEvent::Raise(body, QNx::kNodeComputed);
  if (const QNxNodes made = fragment->GetNodesFrom(firstNew); !made.empty()) {
    for (const auto& attribute : context.GetAttributes()) attribute->NodesCreated(made);
  }
  return result;
}
