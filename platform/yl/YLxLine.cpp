#include "yl/YLxLine.h"

#include <span>

#include "wrg/WrgMatrix3d.h"

void YLxLine::operator()(const wchar_t* key, WrgMatrix3d& matrix) {
  constexpr HWxSource Fail{"yl\\YLxLine"};
  constexpr std::uint32_t kWrongValue = 0xE04BF031;
  constexpr std::size_t size = 16;
  std::vector<double> numbers(size);
  for (std::size_t i = 0; i < size; ++i) numbers[i] = matrix(i / 4, i % 4);
  Pass(key, numbers);
  if (!IsReading() || !result_.IsOk()) return;
  if (numbers.size() != size) return Try(Fail(kWrongValue, 17, key));
  matrix = WrgMatrix3d(std::span<const double, size>(numbers));
}
