/*
 * Declares the requests that create, edit and read a shell, all three working on a ShellUIData.
 * Creating and editing are change requests, while reading is declared as a request without a
 * transaction.
 */
#pragma once

#include "Request/Shell/ShellUIData.h"
#include "qn/units/QNxReal.h"
#include "yl/feature/FeatureRequest.h"

class RQxCreateShellRequest final : public FeatureCreateRequest<ShellUIData> {
  KVX_REQUEST(RQxCreateShellRequest, GZxChangeRequest)
 public:
  using FeatureCreateRequest::FeatureCreateRequest;

  bool AddKRVCustomData(UsageData& data) override;
};

class RQxShellEditDataRequest final : public FeatureEditRequest<ShellUIData> {
  KVX_REQUEST(RQxShellEditDataRequest, GZxChangeRequest)
 public:
  using FeatureEditRequest::FeatureEditRequest;

  bool AddKRVCustomData(UsageData& data) override;
  // Runs the shared preparation first and fills ownBefore_ only if that succeeds.
  HWxResult _PreExecute(GZxSceneDoc* document) override;
  HWxResult _PostExecute(GZxSceneDoc* document) override;

 private:
  std::vector<UloRef<QNxReal>> ownBefore_;  // thicknesses of single faces
};

KVX_FEATURE_REQUEST(RQxShellReadDataRequest, FeatureReadRequest<ShellUIData>, GZxNoTxnRequest);
