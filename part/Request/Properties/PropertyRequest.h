#pragma once

#include "yl/feature/NamedRequest.h"
#include "others/ow/OWxPropertyManager.h"

// Changes the property sets of a document. Whoever makes a request gives it the manager of the set; one that is read
// from a transcript line finds the manager in the document.
class PropertyRequest : public NamedRequest {
 public:
  void SetPropertyMgr(OWxPropertyManager* manager) { manager_ = manager; }
  OWxPropertyManager* GetPropertyMgr() const { return manager_; }

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  UloDBCommandClassificationStates ChooseClassification() override { return UloDBCommandClassificationStates{8}; }

 protected:
  static constexpr uint32_t kNotCreated = 0xE04B6915, kSetNotCreated = 0xE04B6914, kNoSet = 0xE04B6918,
                            kNoManager = 0xE04B6919, kNoProperty = 0xE04B691A, kNoFormatRead = 0xE04B691C,
                            kNoFormat = 0xE04B691D;

  explicit PropertyRequest(const HWxGUID& format) : format_(format) {}
  HWxResult Fail(uint32_t error, int place) const { return Facts().Fail({error}, place); }

  // Stop at the first that is missing: the manager, the set, the property.
  HWxResult Find(OWxPropertySet*& set) const;
  HWxResult Find(uint32_t id, OWxProperty*& property) const;

  static void PassId(YLxLine& line, uint32_t& id);
  void PassFormat(YLxLine& line, const wchar_t* key);  // is left out when there is none

  OWxPropertyManager* manager_ = nullptr;
  HWxGUID format_;
};

// Base of the requests that address a set of a manager
class InPropertySetRequest : public PropertyRequest {
 public:
  OWxPropertySet* GetPropertySet(OWxPropertyManager* manager) const {
    return manager ? manager->PropertySet(format_) : nullptr;
  }

 protected:
  using PropertyRequest::PropertyRequest;
};
