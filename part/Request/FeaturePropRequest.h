#pragma once

#include "yl/feature/NamedRequest.h"
#include "qn/feature/QNxConditionalSuppressInfo.h"

// Bits: on when it is to be so.
enum SuppressStatus : int32_t { eSuppressed = 1, eConditionallySuppressed = 2 };

// Renames a feature, a client feature or another row of the browser, and says when it is suppressed.
class KVxFeaturePropRequest final : public NamedRequest {
  KVX_REQUEST(KVxFeaturePropRequest, GZxChangeRequest)
 public:
  using Condition = QNxConditionalSuppressInfo::Condition;

  KVxFeaturePropRequest() = default;
  KVxFeaturePropRequest(const UloRef<QNxNode>& node, SuppressStatus status, const std::wstring& name, bool validateName,
                        const UloRef<QNxReal>& parameter, const std::wstring& rightHandSide, Condition condition);

  HWxResult _PreExecute(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  HWxResult Rename();
  HWxResult SetCondition(GZxSceneDoc* document);

  UloRef<QNxNode> node_;
  SuppressStatus status_{-1};
  std::wstring name_;
  bool validateName_ = false;  // or else the name is not meant
  UloRef<QNxReal> parameter_;
  std::wstring rightHandSide_;
  Condition condition_ = QNxConditionalSuppressInfo::E_Equal;
};

// Switches whether features follow geometry of other parts of an assembly. Zero is off.
class AdaptivityRequest : public NamedRequest {
 protected:
  explicit AdaptivityRequest(const UloRef<QNxFeature>& feature) : feature_(feature) {}
  HWxResult ValidateInputs(GZxSceneDoc* document) override;

  UloRef<QNxFeature> feature_;
};

class KVxExtrudeFeaturePropRequest final : public AdaptivityRequest {
  KVX_REQUEST(KVxExtrudeFeaturePropRequest, GZxChangeRequest)
 public:
  explicit KVxExtrudeFeaturePropRequest(const UloRef<QNxFeature>& feature = {}, int sketch = -1, int parameter = -1,
                                        int termination = -1)
      : AdaptivityRequest(feature), sketch_(sketch), parameter_(parameter), termination_(termination) {}
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  int sketch_, parameter_, termination_;
};

class KVxHoleFeaturePropRequest final : public AdaptivityRequest {
  KVX_REQUEST(KVxHoleFeaturePropRequest, GZxChangeRequest)
 public:
  explicit KVxHoleFeaturePropRequest(const UloRef<QNxFeature>& feature = {}, int sketch = -1, int depth = -1,
                                     int diameter = -1, int boreDiameter = -1, int boreDepth = -1)
      : AdaptivityRequest(feature),
        sketch_(sketch),
        depth_(depth),
        diameter_(diameter),
        boreDiameter_(boreDiameter),
        boreDepth_(boreDepth) {}
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  int sketch_, depth_, diameter_, boreDiameter_, boreDepth_;
};

class KVxSketchFeaturePropRequest final : public AdaptivityRequest {
  KVX_REQUEST(KVxSketchFeaturePropRequest, GZxChangeRequest)
 public:
  explicit KVxSketchFeaturePropRequest(const UloRef<QNxFeature>& feature = {}, int sketch = -1)
      : AdaptivityRequest(feature), sketch_(sketch) {}
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  int sketch_;
};
