#pragma once

#include "qn/feature/QNxClientFeature.h"
#include "yl/YLxChildRequest.h"

class IFxClientFeature;
class QNxComponent;

// Base of the requests with which add-ins change a client feature of theirs.
class ClientFeatureRequest : public YLxChildRequest {
 protected:
  struct Facts {
    const wchar_t* name;
    uint32_t identity;
    HWxSource fail;
    uint32_t code;  // of all its errors
    uint32_t classification = 1;
  };
  explicit ClientFeatureRequest(const Facts& facts, const UloRef<QNxClientFeature>& feature = {})
      : YLxChildRequest(facts.name, facts.identity, facts.classification), feature_(feature), facts_(facts) {}

  void Inputs(YLxLine& line) override { line(L"ClientFeature", feature_); }
  HWxResult Refuse(int line) const { return facts_.fail(facts_.code, line); }
  // The interface to client features of the part or assembly; null when there is none.
  IFxClientFeature* Api() const;
  static UloRef<QNxComponent> ComponentOf(GZxSceneDoc* document);
  bool IsOfSameDocument(const UloRef<QNxNode>& node) const;
  // Whether a client feature can depend on the objects: it waits for parameters, and in a part for features, too.
  static bool CanDependOn(GZxSceneDoc* document, const QNxNodeSet& objects);
  static void Announce(const UloRef<QNxClientFeature>& feature);

  UloRef<QNxClientFeature> feature_;

 private:
  Facts facts_;
};
