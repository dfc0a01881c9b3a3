#pragma once

#include <functional>
#include <string>
#include <unordered_map>

// Puts a question to the user; 1 means to go on.
class GZxPrompter {
 public:
  using Answer = std::function<int(const std::wstring& text)>;

  int Prompt(const std::wstring& text);
  // Who answers; without anybody the answer is 1, as it always is in a server.
  void SetAnswer(Answer answer) { answer_ = std::move(answer); }

 private:
  Answer answer_;
};

class GZxPrompterMgr {
 public:
  enum EPrompter { E_SaveModified = 1, E_LeaveFlatPattern = 36 };

  static GZxPrompterMgr* Get();
  GZxPrompter* GetPrompter(int number) { return &prompters_[number]; }

 private:
  std::unordered_map<int, GZxPrompter> prompters_;
};
