#pragma once

#include <cstdint>
#include <string>

#include "zo/XTxFeatureTag.h"

class ZOxENTITY;
class ZOxFACE;

enum EFFColorType : std::uint16_t { E_FeatureColor = 1, E_FaceColor = 2 };

// A colour for faces, on behalf of a feature or of the faces themselves.
class FFColorInfo {
 public:
  // The caller deletes it.
  static void make(std::uint16_t type, const std::wstring& name, FFColorInfo*& info) {
    info = new FFColorInfo(type, name);
  }

  std::uint16_t GetType() const { return type_; }
  const std::wstring& GetColorName() const { return name_; }
  void SetColorName(const std::wstring& name) { name_ = name; }

 private:
  FFColorInfo(std::uint16_t type, std::wstring name) : type_(type), name_(std::move(name)) {}

  std::uint16_t type_;
  std::wstring name_;
};

struct XTxFFColorData {
  std::uint16_t type = 0;
  std::wstring name;
};

// The colours that faces carry, one of each type. They go with the face into copies and through operations.
class XTxFFColorUtil {
 public:
  static void AttachFFColorAttrib(const ZOxENTITY& face, const FFColorInfo* info, const XTxFeatureIdentifier& feature,
                                  bool);
  static void DetachFFColorAttrib(const ZOxENTITY& face, const FFColorInfo* info);  // that of the info's type
  // Type 0 finds any colour, also of a whole body.
  static bool GetFFColorData(std::uint16_t type, const ZOxENTITY& entity, XTxFFColorData& data);
  static void StripFFColorAttrib(const ZOxENTITY& body);  // with those of all its faces
};
