#pragma once

// While one lives, the browser shows its error marks. They don't nest: the first to end hides the marks.
class [[nodiscard]] ErrorGlyphVisibilityActive {
 public:
  ErrorGlyphVisibilityActive() { m_bActive = true; }
  ErrorGlyphVisibilityActive(const ErrorGlyphVisibilityActive&) = delete;
  ErrorGlyphVisibilityActive& operator=(const ErrorGlyphVisibilityActive&) = delete;
  ~ErrorGlyphVisibilityActive() { m_bActive = false; }

  static bool IsActive() { return m_bActive; }

 private:
  static inline bool m_bActive = false;
};
