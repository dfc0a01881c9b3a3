#pragma once

#include <string>

#include "ulo/UloRef.h"

class QNxObject;
class QNxPart;

// The key of an object by which it is found again when its document was saved and opened.
class OWxObjectNameKey {
 public:
  enum EType { E_Document = 1, E_InPart = 3 };  // a further type is DYxFlatPatternBrowserRep::kUZQKey

  OWxObjectNameKey() = default;
  OWxObjectNameKey(int type, std::wstring text) : type_(type), text_(std::move(text)) {}

  int GetType() const { return type_; }
  const std::wstring& GetString() const { return text_; }

  // Makes the key of an object. False for one that has none; this one stays as it is then.
  bool Build(const UloRef<QNxObject>& object);
  // Finds the part itself, or an object in it; null when it has none of the name.
  UloRef<QNxObject> FindIn(const UloRef<QNxPart>& part) const;

 private:
  int type_ = 0;
  std::wstring text_;
};
