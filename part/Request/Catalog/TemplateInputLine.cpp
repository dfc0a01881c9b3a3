/*
 * Passes the settings of template inputs through a line, with shared steps for both directions so
 * that the keys agree. Write and Read let Begin form a prefix for the input, then take a key from
 * Next for each value in a fixed order. Repeated names are told apart by counting, so Read must
 * meet the inputs in the order in which Write met them.
 */
#include "Request/Catalog/TemplateInputLine.h"

#include "hwx/HWxText.h"
#include "qn/units/QNxReal.h"

namespace {
constexpr std::uint32_t kWorkGeometryHasNumber = 2235, kHasRequired = 2413;  // build numbers

void PassFlag(YLxLine& line, const std::wstring& key, bool& flag) {
  std::int32_t number = flag;
  line(key.c_str(), number);
  flag = number != 0;
}
}  // namespace

// Of two inputs that would both get "Depth:K:", the second gets "Depth:K:1", so their first keys
// are "Depth:K:_0" and "Depth:K:1_0".
void TemplateInputLine::Begin(const QNxTemplateInputItem& item) {
  const UloRef<QNxNode>& node = item.Node();
  std::wstring kind = node ? HWxText::FromUtf8(std::string(node->GetMeta()->Name())) : L"XTxName";
  if (UloRef<QNxScalar>(node)) kind += L":" + node->GetName();
  const std::wstring first = item.GetLabel() + L":" + kind + L":";
  prefix_ = first;
  for (int number = 1; !used_.insert(prefix_).second; ++number) prefix_ = first + std::to_wstring(number);
  key_ = 0;
}

// Each call uses up a number, so a value that is left out must not ask for a key. In an early line
// the third key of the second input is "Arg1_2".
std::wstring TemplateInputLine::Next() {
  const std::wstring number = std::to_wstring(key_++);
  return hasKinds_ ? prefix_ + L"_" + number : L"Arg" + std::to_wstring(number_) + L"_" + number;
}

// An input without settings has no keys, but it counts among those of its name.
void TemplateInputLine::Write(QNxTemplateInputItem& item) {
  Begin(item);
  if (!item.HasSettings()) return;
  PassFlag(line_, Next(), item.isAsked);
  Pass(item.order);
  if (item.CanBeRequired()) PassFlag(line_, Next(), item.isRequired);
  PassInfo(item);
}

void TemplateInputLine::Read(QNxTemplateInputItem& item, bool hasKinds) {
  hasKinds_ = hasKinds;
  Begin(item);
  const GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  item.isAsked = item.isRequired = false;
  item.order = QNxTemplateInputItem::kNoOrder;
  // Write gives no keys to an input without settings, so when the first key is missing the
  // defaults set above stand.
  if (hasKinds && !line_.Has(prefix_ + L"_0")) return;
  const std::uint32_t build = transcript.GetReplayTranscriptBuildNumber();
  if (build < kWorkGeometryHasNumber && item.IsRefGeom2()) return;
  PassFlag(line_, Next(), item.isAsked);
  Pass(item.order);
  if (build >= kHasRequired && item.CanBeRequired()) PassFlag(line_, Next(), item.isRequired);
  PassInfo(item);
  ++number_;
}

void TemplateInputLine::PassInfo(QNxTemplateInputItem& item) {
  bool hasInfo = item.info.has_value();
  PassFlag(line_, Next(), hasInfo);
  if (!hasInfo) return;
  std::wstring name, value, prompt;
  if (item.info) {
    name = item.info->GetName();
    value = item.info->GetValue();
    prompt = item.info->GetPrompt();
  }
  Pass(name);
  Pass(value);
  Pass(prompt);
  // When an item without info is read, the info is made here, for PassLimits needs one to fill.
  if (!item.info) item.info.emplace(name, value, prompt);
  if (UloRef<QNxReal>(item.Node())) PassLimits(*item.info);
}

void TemplateInputLine::PassLimits(QNxInputNodeAttrInfo& info) {
  info.Limits([this](auto& value) {
    if constexpr (requires { value.push_back(std::wstring()); }) {
      auto count = static_cast<std::int32_t>(value.size());
      Pass(count);
      // On reading, the list grows by one string at a time, and the loop ends as soon as the line
      // reports a failure, whatever the count says.
      for (std::int32_t i = 0; i < count && line_.Result().IsOk(); ++i) {
        if (static_cast<std::size_t>(i) == value.size()) value.emplace_back();
        Pass(value[static_cast<std::size_t>(i)]);
      }
    } else {
      Pass(value);
    }
  });
}
