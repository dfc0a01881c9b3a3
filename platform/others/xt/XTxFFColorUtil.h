#pragma once

#include <cstdint>
#include <string>

#include "hwx/HWxResult.h"
#include "ulo/UloRef.h"
#include "zo/body/Topology.h"
#include "zo/handles/XTxFeatureTag.h"

class QNxBody;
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

// The colours of faces, one of each type. Those that are attached are marks of the modeler: they go with the face into
// copies and through operations. In a part, the colour of the feature that made a face and the one that the face was
// given come first, and hold whenever the part is computed anew. What a pattern repeats it repeats with its colour.
class XTxFFColorUtil {
 public:
  static void AttachFFColorAttrib(const ZOxENTITY& face, const FFColorInfo* info, const XTxFeatureIdentifier& feature,
                                  bool);
  static void DetachFFColorAttrib(const ZOxENTITY& face, const FFColorInfo* info);    // that of the info's type
  static void DetachFFColorAttribs(const UloRef<QNxBody>& body, std::uint16_t type);  // of all its faces, at any step
  // Type 0 finds the one that shows, also of a whole body.
  static bool GetFFColorData(std::uint16_t type, const ZOxENTITY& entity, XTxFFColorData& data);
  static void StripFFColorAttrib(const ZOxENTITY& body);  // with those of all its faces
  // A number that tells the shape of a body with the colours that it shows: its fingerprint when it has none.
  static std::uint64_t LookOf(const UloRef<QNxBody>& body);
  // Marks the faces of a copy with the colours that the body of a part shows.
  static void CopyColors(const ZOxENTITY& body, const ZOxENTITY& copy);
  // Takes the styles that the colours of such a copy name into the document of the second object. One that is there
  // already stays as it is.
  static void CopyStyles(const zox::Topology& copy, const UloRefBase& from, const UloRefBase& to);

  // Colours a face of a part; the feature is the one that made it. An empty name lets it show what it would without.
  static HWxResult SetFaceColor(const ZOxENTITY& face, const std::wstring& name, std::uint32_t feature);
  // Lets the face show what it did before it was given a colour, and its neighbours keep what they have from the face
  // that they were all split from.
  static HWxResult ClearFaceColor(const ZOxENTITY& face);
  // The same for all faces of a body; those that it came with lose their colours, too.
  static void ClearFaceColors(const UloRef<QNxBody>& body);
};
