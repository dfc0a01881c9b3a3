/*
 * Declares the requests that change a client feature: its elements, the flags of an element, the
 * sketches that it consumes and two flags of the feature itself. They get the feature from
 * ClientFeatureRequest, some of them through ClientFeatureFlagRequest, and hold their other
 * arguments in fields that Inputs passes through a line. Each can be made without arguments, so
 * that the fields can be filled from a line. ValidateInputs comes before _Execute, which relies on
 * its checks.
 */
#pragma once

#include "Request/ClientFeature/ClientFeatureRequest.h"

// An element stands next to the others in the browser.
class RQxClientFeatureAddElementRequest final : public ClientFeatureRequest {
  GZX_REQUEST(RQxClientFeatureAddElementRequest, GZxChangeRequest, L"Add an element to Part Client Feature")

 public:
  // The three flags have no initial value in the class, so the constructor must take them from the
  // definition, also from the default one.
  explicit RQxClientFeatureAddElementRequest(const UloRef<QNxClientFeature>& feature = {},
                                             const ClientFeatureElementDef& element = {});
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  void Inputs(YLxLine& line) override;

  UloRef<QNxNode> element_;
  // The flag atFront_ is a result of ValidateInputs, not an argument. It stays false for the first
  // element of a feature.
  bool visible_, editable_, highlight_, atFront_ = false;
};

// The first or the last element goes, and parameters of it are shown again.
class RQxClientFeatureRemoveElementRequest final : public ClientFeatureRequest {
  GZX_REQUEST(RQxClientFeatureRemoveElementRequest, GZxChangeRequest, L"Remove an element from Part Client Feature")

 public:
  // Stands apart from the constructor with arguments because the two pass different facts to the
  // base.
  RQxClientFeatureRemoveElementRequest();
  RQxClientFeatureRemoveElementRequest(const UloRef<QNxClientFeature>& feature, const UloRef<QNxNode>& element,
                                       const QNxNodes& ownedParameters);
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  void Inputs(YLxLine& line) override;
  // Fails when a consumed node that is not shared stands below the last element and that element
  // is to go; isFirst tells which end is meant.
  HWxResult ReleaseSketches(IFxClientFeature& api, bool isFirst) const;

  UloRef<QNxNode> element_;
  // Candidates only: _Execute shows those that are hidden and on which the feature no longer
  // depends.
  QNxNodes parameters_;
};

// Base of the requests that set how an element is shown
class ClientFeatureFlagRequest : public ClientFeatureRequest {
 public:
  // The derived classes add no checks of their own, so what is changed here holds for all three
  // flags.
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  using Attribute = QNxBrowserClientFeatureChildAttribute;
  // Protected, because a flag request makes sense only with a key and a setter that belong
  // together, and the derived class supplies both.
  ClientFeatureFlagRequest(const Facts& facts, const wchar_t* key, void (Attribute::*set)(bool),
                           const UloRef<QNxClientFeature>& feature, const UloRef<QNxNode>& element, bool on)
      : ClientFeatureRequest(facts, feature), key_(key), set_(set), element_(element), on_(on) {}

 private:
  void Inputs(YLxLine& line) override;

  // The text is not copied, so it must outlive the request; the derived classes pass literals.
  const wchar_t* key_;
  // Also tells _Execute which flag is being set, and thus whether the browser needs a rebuild.
  void (Attribute::*set_)(bool);
  UloRef<QNxNode> element_;
  bool on_;
};

// Lists each flag request with its name, for a macro that takes the two as Class and Name. The
// constructors are not made from this list, so a new row also needs one written in the source
// file.
#define KVX_ELEMENT_FLAGS(Row)                                                                               \
  Row(RQxClientFeatureElementVisibilityRequest, L"Set browser visibility of Part Client Feature element")    \
      Row(RQxClientFeatureElementEditabilityRequest, L"Set user editability of Part Client Feature element") \
          Row(RQxClientFeatureElementHighlightingRequest,                                                    \
              L"Set highlight with feature flag of Part Client Feature element")
// The default arguments make an empty request possible; the flag is then off until Inputs fills
// it.
#define KVX_DECLARE(Class, Name)                                                                      \
  class Class final : public ClientFeatureFlagRequest {                                               \
    GZX_REQUEST(Class, GZxChangeRequest, Name)                                                        \
   public:                                                                                            \
    explicit Class(const UloRef<QNxClientFeature>& feature = {}, const UloRef<QNxNode>& element = {}, \
                   bool on = false);                                                                  \
  };
KVX_ELEMENT_FLAGS(KVX_DECLARE)
#undef KVX_DECLARE

// Sketches that only the client feature uses stand below it.
class RQxClientFeatureConsumeRequest final : public ClientFeatureRequest {
  GZX_REQUEST(RQxClientFeatureConsumeRequest, GZxChangeRequest, L"Set consumed nodes of Part Client Feature")

 public:
  // Takes sets, but the request keeps their nodes as lists, the form in which Inputs passes them.
  explicit RQxClientFeatureConsumeRequest(const UloRef<QNxClientFeature>& feature = {}, const QNxNodeSet& consumed = {},
                                          const QNxNodeSet& released = {});
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  void Inputs(YLxLine& line) override;

  // The two lists cannot share a node, since one takes nodes that are not yet consumed and the
  // other those that are.
  QNxNodes consumed_, released_;
};

// Sets whether the add-in itself solves the feature.
class RQxClientFeatureCustomSolvedRequest final : public ClientFeatureRequest {
  GZX_REQUEST(RQxClientFeatureCustomSolvedRequest, GZxChangeRequest, L"Set custom solved flag of Part Client Feature")

 public:
  explicit RQxClientFeatureCustomSolvedRequest(const UloRef<QNxClientFeature>& feature = {}, bool solved = false);
  // Only the feature is checked here; _Execute refuses when the document gives no component.
  HWxResult ValidateInputs(GZxSceneDoc*) override { return feature_ ? HWxResult() : Refuse(1003); }
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  void Inputs(YLxLine& line) override;

  bool solved_;
};

// Sets whether what the add-in draws is highlighted with the feature.
class RQxClientFeatureClientGraphicsHighlightingRequest final : public ClientFeatureRequest {
  GZX_REQUEST(RQxClientFeatureClientGraphicsHighlightingRequest, GZxChangeRequest,
              L"Set hightling Client Graphics with feature flag")

 public:
  // Highlighting is on by default, unlike the element flags above, which default to off.
  explicit RQxClientFeatureClientGraphicsHighlightingRequest(const UloRef<QNxClientFeature>& feature = {},
                                                             bool highlight = true);
  HWxResult ValidateInputs(GZxSceneDoc*) override { return feature_ ? HWxResult() : Refuse(1103); }
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  void Inputs(YLxLine& line) override;

  bool highlight_;
};
