#pragma once

#include <cstdint>
#include <string>

#include "qn/node/QNxAttributes.h"

// An entry of the thread table, or a copy of one that a feature keeps.
struct XTxThreadInfo {
  enum EKind : std::uint8_t { E_Ansi, E_Npt };  // Ansi: on a cylinder; Npt: on a cone
  enum EFlag : std::uint32_t { E_Internal = 1, E_Inch = 2, E_LeftHanded = 4, E_PartLength = 8 };
  // The radial depth of the basic profile, not the depth down to the rounded root
  static constexpr std::uint32_t kPostVintorRadialDepth = 0x1000;

  // The key of the names that threaded faces have, with a number behind it from the second thread of a face on. The
  // name tells the designation, from where to where along the axis, pitch and depth. The pitch of a left-handed thread
  // is negative.
  static constexpr const wchar_t* kMark = L"Thread";

  EKind kind = E_Ansi;
  std::uint32_t flags = 0;
  std::wstring size{}, designation{}, family{}, threadClass{};  // "10", "M10x1.5", "ISO Metric", "6g"
  double diameter = 0, pitch = 0;                               // in centimetres

  bool Has(std::uint32_t flag) const { return (flags & flag) != 0; }
  void Set(std::uint32_t flag, bool on) { flags = on ? flags | flag : flags & ~flag; }
  bool isAnsiThread() const { return kind == E_Ansi; }
  bool isNPTThread() const { return kind == E_Npt; }
  bool isInternal() const { return Has(E_Internal); }
  bool isInchThread() const { return Has(E_Inch); }
  bool isMMThread() const { return !Has(E_Inch); }
  bool isRightHanded() const { return !Has(E_LeftHanded); }
  bool isFullLength() const { return !Has(E_PartLength); }
  const std::wstring& GetThreadDesignation() const { return designation; }
  double calculateAxialPitch() const { return pitch; }
  double calculateRadialDepth() const;

  // Whether both are the same thread, however its numbers and blanks are written.
  bool IsEquivalent(const XTxThreadInfo& other) const;

  bool operator==(const XTxThreadInfo&) const = default;
  template <class Visit>
  void Members(Visit visit) {
    visit(kind);
    visit(flags);
    visit(size);
    visit(designation);
    visit(family);
    visit(threadClass);
    visit(diameter);
    visit(pitch);
  }
};

// Tells, on a thread feature, what kind of thread it lays on its faces.
class QNxThreadAttribute : public QNxValueAttribute<XTxThreadInfo> {
  QNX_VALUES(QNxThreadAttribute)
  const XTxThreadInfo& GetThreadInfo() const { return Get(); }
  // Gives the feature this thread in place of the one it has. It is computed again when that is another.
  static void make(const UloRef<QNxNode>& feature, const XTxThreadInfo& thread);
};
