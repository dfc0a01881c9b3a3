#pragma once

#include <string>
#include <vector>

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class EVxInstanceNode;
class EVxMultiBodyNode;
class LHxEntry;
class OYxCollector;
class OYxDataAnalyst;
class TQxGroupNode;
class TQxSceneNode;
class UloSegment;
class YLxCommandCtx;

// The construction environment of a part document: bodies beside the part. Nothing of it is there before it is made.
class IFxExplicitEnvr : public IFxInterface {
 public:
  virtual bool IsExplicitEnvrInited() = 0;
  virtual bool InitializeExplicitEnvr() = 0;
  virtual bool DeleteExplicitEnvr() = 0;
  virtual void InitializeConstructionFolder() = 0;
  // Makes the folder of the environment in the browser, in front of the origin of the part or of the folded part. False
  // when the entries have neither.
  virtual bool CreateConstructionFolderEntry(const UloRef<LHxEntry>& parent,
                                             const std::vector<UloRef<LHxEntry>>& entries, const std::wstring& label,
                                             const UloRef<TQxSceneNode>& subject, UloRef<LHxEntry>& folder) = 0;

  virtual UloSegment* GetExplicitEnvrDataSeg() = 0;
  virtual UloSegment* GetExplicitEnvrSceneSeg() = 0;
  virtual UloRef<OYxCollector> GetExplicitEnvrDataSegRoot() = 0;
  virtual UloRef<OYxDataAnalyst> GetOYDataSegDataAnalystRoot() = 0;
  virtual UloRef<TQxGroupNode> GetExplicitEnvrSceneSegRoot() = 0;
  virtual UloRef<EVxInstanceNode> GetExplicitEnvrInstanceNode() = 0;
  virtual YLxCommandCtx* GetConstructionEnvCtx(bool create) = 0;

  // Takes the node that shows a collector from it, and gives it to another. False when there is none.
  virtual bool TerminateMultiBodyNode(const UloRef<OYxCollector>& collector, EVxMultiBodyNode*& node) = 0;
  virtual bool InitializeMultiBodyNode(const UloRef<OYxCollector>& collector, EVxMultiBodyNode* node) = 0;
};
