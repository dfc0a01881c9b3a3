#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <vector>

#include "qn/part/QNxPart.h"
#include "yl/YLxChildRequest.h"
#include "zo/handles/ZOxENTITY.h"

class KVxPartNode;
class TQxSceneNode;
class TQxScenePath;

using BodyDataMap = std::map<std::uint32_t, ZOxBODY>;
using SetOfBodyRefs = std::vector<UloRef<QNxBody>>;

// Shows the part as it was just before a node took effect, until its next update. Nothing is computed, and states,
// selections and the browser stay.
class RollbackReq : public YLxChildRequest {
  GZX_REQUEST(RollbackReq, YLxChildRequest, L"RollbackReq")

 public:
  RollbackReq() = default;
  RollbackReq(const UloRef<QNxComponent>& component, const UloRef<QNxNode>& node)
      : component_(component), node_(node) {}

  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  UloRef<QNxComponent> component_;
  UloRef<QNxNode> node_;
};

class KVxUpdateRequest : public YLxChildRequest {
  GZX_REQUEST(KVxUpdateRequest, YLxChildRequest, L"KVxUpdateRequest")

 public:
  KVxUpdateRequest() = default;
  explicit KVxUpdateRequest(const UloRef<QNxComponent>& component, bool = false) : component_(component) {}

  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  UloRef<QNxComponent> component_;
};

class RollUtil {
 public:
  // The bodies show the last computed state again, and updates go to the end.
  static void CleanAfterRollback(const UloRef<QNxPart>& part, bool, const UloRef<TQxSceneNode>& = {});
  // The end of the part moves directly below the node, and the part is updated.
  static HWxResult RepositionStopNode(const UloRef<QNxPart>& part, const UloRef<QNxNode>& node, bool = true,
                                      bool = true);
  // Shows the part as it was just after the node, where updates stop from now on. Answers the part's node and the
  // feature: of a collector its first one.
  static HWxResult RollForEdit(const UloRef<QNxNode>& node, const UloRef<QNxPart>& part, UloRef<KVxPartNode>& partNode,
                               UloSegment*, const TQxScenePath&, bool, UloRef<QNxFeature>& feature, bool,
                               const SetOfBodyRefs&, bool);

  // While a solid is edited, updates stop at the roll point. A request that can't be computed behind it is refused all
  // the same, but not for what the edit itself has spoilt: that is computed before the request changes anything.
  static void ComputeWhatWaits(const UloRef<QNxPart>& part);
  static HWxResult UpdateToEnd(const UloRef<QNxPart>& part);
  // Runs a step on the part as it is at its end; then the part goes back to its roll point.
  static HWxResult AtEnd(const UloRef<QNxPart>& part, const std::function<HWxResult()>& step = {});

  static void GetKernelBodyFromRolledPart(const UloRef<QNxPart>& part, BodyDataMap& bodies);
};
