/*
 * Defines the plain values that graphics are described with, from points and colours to line and
 * text styles. They compare member by member, so floats are equal only when they match exactly.
 * The material and the text style hand their members to a visitor in order of declaration, while
 * the point, texture coordinate, colour and line style are stored as raw bytes, so a change to
 * their members changes the stored form.
 */
#pragma once

#include <array>
#include <cstdint>
#include <string>

struct HQxPoint3f {
  float x = 0, y = 0, z = 0;
  bool operator==(const HQxPoint3f&) const = default;
};
using HQxVector3f = HQxPoint3f;

struct HQxTexCoord2 {
  float u = 0, v = 0;
  bool operator==(const HQxTexCoord2&) const = default;
};

struct HQxColor {
  float red = 0, green = 0, blue = 0, alpha = 0;
  bool operator==(const HQxColor&) const = default;
};

// What a surface is drawn with.
struct HQxMaterial {
  HQxColor color;
  bool operator==(const HQxMaterial&) const = default;

  template <class Visit>
  void Members(Visit visit) {
    visit(color);
  }
};

struct HQxLineStyle {
  uint32_t style = 0;
  // Together with the style this makes 4 + 2 * 4 = 12 bytes without padding, which lets the codec
  // copy the struct whole.
  std::array<float, 2> settings{};  // scale and width
  bool operator==(const HQxLineStyle&) const = default;
};

struct HQxTextStyleTemplate {
  std::wstring font;
  double height = 0;
  double widthFactor = 1;
  bool bold = false;
  bool italic = false;
  bool underlined = false;
  bool operator==(const HQxTextStyleTemplate&) const = default;

  template <class Visit>
  void Members(Visit visit) {
    visit(font);
    visit(height);
    visit(widthFactor);
    visit(bold);
    visit(italic);
    visit(underlined);
  }
};

struct HQxTextStyle : HQxTextStyleTemplate {
  HQxTextStyle() = default;
  explicit HQxTextStyle(const HQxTextStyleTemplate& from) : HQxTextStyleTemplate(from) {}
};

// The way in which normals and colours belong to a mesh
struct HQxDrawTarget {
  enum ENormalBinding : uint32_t { E_NormalPerVertex = 1 };
  enum EColorBinding : uint32_t { E_NoColor = 1, E_SingleAppearance = 3 };
};
