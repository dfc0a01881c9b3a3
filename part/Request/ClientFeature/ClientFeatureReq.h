/*
 * Declares the data that define a new client feature and the requests that create and change such
 * features. A caller fills ClientFeatureData through its setters and hands it to the creation
 * request, which reads the private fields directly as a friend. The other requests take an
 * existing feature with their lists or flags. Each request can also be made without arguments and
 * be filled from a transcript line through Inputs.
 */
#pragma once

#include <memory>

#include "Request/ClientFeature/ClientFeatureRequest.h"

// Definition of an add-in's feature: the elements that it shall consist of.
class ClientFeatureData {
 public:
  using Elements = std::vector<ClientFeatureElementDef>;

  // The default leaves the component null, which ValidateInputs of the creation request refuses.
  explicit ClientFeatureData(const UloRef<QNxComponent>& component = {}) : component_(component) {}

  const UloRef<QNxComponent>& GetComponent() const { return component_; }
  void SetClientId(const std::wstring& id) { clientId_ = id; }
  void SetFeatureType(const std::wstring& type) { featureType_ = type; }
  void SetConsumedNodes(const QNxNodes& nodes) { consumed_ = nodes; }  // sketches
  void SetCustomSolved(bool solved) { customSolved_ = solved; }
  // Keeps the set as a list, the form in which Inputs passes it.
  void SetDependencyObjects(const QNxNodeSet& objects) { dependencies_ = objects.Nodes(); }
  void SetHighlightCGs(bool highlight) { highlightGraphics_ = highlight; }
  // Insert elements in front of those that are there; or one more behind them.
  void InsertElementDef(const Elements& elements) {
    // The order matters, as the first element decides where the feature is listed. Inserting A and
    // B before an existing C gives A, B, C.
    elements_.insert(elements_.begin(), elements.begin(), elements.end());
  }
  void InsertElementDef(const UloRef<QNxNode>& node, bool visible, bool editable) {
    // Used for elements read from a line, which must keep their order.
    elements_.emplace_back(node, visible, editable, true);
  }

 private:
  // Reads the fields, fills them from a line and may replace the component.
  friend class RQxClientFeatureCreateRequest;

  // For a part, ValidateInputs replaces it with what QNxFormInWork chooses.
  UloRef<QNxComponent> component_;
  std::wstring clientId_, featureType_;
  Elements elements_;
  QNxNodes consumed_, dependencies_;
  bool customSolved_ = false, highlightGraphics_ = false;
};

class RQxClientFeatureCreateRequest final : public ClientFeatureRequest {
  GZX_REQUEST(RQxClientFeatureCreateRequest, GZxChangeRequest, L"PartClientFeatureCreate")

 public:
  explicit RQxClientFeatureCreateRequest(ClientFeatureData* data = nullptr);  // stays the caller's

  // Null until _Execute has made the feature.
  const UloRef<QNxClientFeature>& GetClientFeature() const { return feature_; }
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _PreExecute(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;
  HWxResult _PostExecute(GZxSceneDoc* document) override;

 private:
  void Inputs(YLxLine& line) override;
  void Show(const UloRef<QNxComponent>& component);

  // Points to the caller's data, which must then outlive the request, or to own_ when the request
  // was read from a line.
  ClientFeatureData* data_;
  std::unique_ptr<ClientFeatureData> own_;  // of a line
};

// Hides some of the parameters that a client feature owns.
class RQxClientFeatureHiddenParametersRequest final : public ClientFeatureRequest {
  GZX_REQUEST(RQxClientFeatureHiddenParametersRequest, GZxChangeRequest, L"ClientFeatureHiddenParameters")

 public:
  explicit RQxClientFeatureHiddenParametersRequest(const UloRef<QNxClientFeature>& feature = {},
                                                   const QNxNodeSet& hidden = {}, const QNxNodeSet& owned = {});
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  void Inputs(YLxLine& line) override;

  // Every hidden parameter must also be in owned_. Owned ones that aren't hidden are made visible.
  QNxNodes hidden_, owned_;
};

// Sets the objects that the add-in's solution waits for.
class RQxClientFeatureObjectDependencyRequest final : public ClientFeatureRequest {
  GZX_REQUEST(RQxClientFeatureObjectDependencyRequest, GZxChangeRequest, L"ClientFeatureObjectDependency")

 public:
  explicit RQxClientFeatureObjectDependencyRequest(const UloRef<QNxClientFeature>& feature = {},
                                                   const QNxNodeSet& objects = {}, bool adds = true);
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  void Inputs(YLxLine& line) override;

  QNxNodes objects_;
  // Counts for the whole list: true adds all the objects, false removes them.
  bool adds_;
};

// The add-in that solves the feature is to do it again.
class RQxClientFeatureRequiresUpdateRequest final : public ClientFeatureRequest {
  GZX_REQUEST(RQxClientFeatureRequiresUpdateRequest, GZxChangeRequest, L"ClientFeatureRequiresUpdate")

 public:
  // The underscore is needed because requires is a keyword since C++20.
  explicit RQxClientFeatureRequiresUpdateRequest(const UloRef<QNxClientFeature>& feature = {}, bool requires_ = false);
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  void Inputs(YLxLine& line) override;

  // False takes the mark away again.
  bool required_;
};
