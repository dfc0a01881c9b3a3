/*
 * Deletes the explicit environment of a document and then empties the collectors of its instance
 * node one after the other. The collector given to the constructor is the only one that is also
 * deleted. ValidateInputs refuses a request without that collector, and the first step that fails
 * ends the run.
 */
#include "Request/Delete/OYDeleteCFReq.h"

#include "gz/GZxIFxDocument.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/ev/EVxNodes.h"
#include "others/ifx/IFxExplicitEnvr.h"
#include "others/oy/OYxRequests.h"
#include "ulo/IFxInterfaceSet.h"

namespace {
constexpr HWxSource Fail{"OYDeleteCFReq"};
constexpr uint32_t kNotDeleted = 0xE04B6352;
}  // namespace

HWxResult OYDeleteCFReq::ValidateInputs(GZxSceneDoc*) { return collector_ ? HWxResult() : Fail(kNotDeleted, 51); }

HWxResult OYDeleteCFReq::_Execute(GZxSceneDoc* document) {
  // A document without this interface is no failure: the list of collectors stays empty and the
  // request succeeds.
  auto* environment = FindInterface<IFxExplicitEnvr>(GZx::InterfaceSet(document), HWxGuidForIFxExplicitEnvr());
  if (environment && !environment->DeleteExplicitEnvr()) return Fail(kNotDeleted, 69);
  const UloRef<EVxInstanceNode> instance = environment ? environment->GetExplicitEnvrInstanceNode() : nullptr;
  std::vector<UloRef<OYxCollector>> collectors;
  if (instance) instance->GetCollectors(collectors);
  for (const UloRef<OYxCollector>& collector : collectors) {
    const SmartPtr<OYxRemoveAllEntitiesRequest> empties = new OYxRemoveAllEntitiesRequest(collector);
    if (!empties->ValidateInputs(document).IsOk()) return Fail(kNotDeleted, 95);
    if (!empties->Execute(document).IsOk()) return Fail(kNotDeleted, 99);
    // Comes after the emptying, because the request above works on this same collector.
    if (collector == collector_) Ulo::Delete(collector);
  }
  return {};
}
