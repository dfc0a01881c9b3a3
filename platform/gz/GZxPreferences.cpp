#include "gz/GZxPreferences.h"

#include "gz/GZxPrompterMgr.h"
#include "hwx/HWxUtil.h"

const GZxColorSchemePreferences::Scheme& GZxColorSchemePreferences::GetCurrentScheme() const {
  static const Scheme scheme = [] {
    Scheme colors;
    for (std::size_t i = 0; i < colors.size(); ++i) {
      // One bit of the number for each of the strong parts, so that no two are alike.
      const auto part = [i](std::size_t bit, float low, float high) { return i & bit ? high : low; };
      colors[i] = {part(1, 0.1f, 0.9f), part(2, 0.1f, 0.9f), part(4, part(8, 0.0f, 0.3f), part(8, 0.7f, 1.0f)), 1};
    }
    return colors;
  }();
  return scheme;
}

GZxPrompterMgr* GZxPrompterMgr::Get() {
  static GZxPrompterMgr manager;
  return &manager;
}

int GZxPrompter::Prompt(const std::wstring& text) {
  return answer_ && !HWxUtil::IsServer() ? answer_(text) : 1;
}
