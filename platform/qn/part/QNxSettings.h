/*
 * Keeps groups of document settings as persistent objects. A common template holds the values in
 * one tuple, sets them in the constructor and streams them in tuple order; the classes derived
 * from it only choose the types and give names to some places. A getter therefore depends on its
 * index matching the place of that value in the template arguments.
 */
#pragma once

#include <string>
#include <tuple>
#include <utility>

#include "ulo/UloIDed.h"
#include "ulo/UloStream.h"

class QNxUnitManager;

// Settings of a document: the values that they are made with, in that order
template <class... Values>
class QNxSettings : public UloIDed {
 public:
  // Without the condition, an empty list of values would turn this into a second constructor
  // without arguments, beside the default one.
  explicit QNxSettings(Values... values) requires(sizeof...(Values) > 0) : values_(std::move(values)...) {}

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    // The comma fold visits the values from first to last, so the order of the template arguments
    // is also the order in the stream. With no values only the base is streamed.
    std::apply([&a](auto&... value) { (a(value), ...); }, values_);
  }

 protected:
  QNxSettings() = default;
  template <size_t I>
  const auto& Get() const {
    return std::get<I>(values_).Get();
  }
  template <size_t I, class T>
  void Set(T value) {
    std::get<I>(values_) = std::move(value);
  }

 private:
  std::tuple<UloField<Values>...> values_;
};

class QNxSketchGridSettings : public QNxSettings<int, int, std::wstring, std::wstring, UloRef<QNxUnitManager>> {
  ULO_PERSISTENT(QNxSketchGridSettings, UloIDed, 0)
  QNxSketchGridSettings() = default;

 public:
  using QNxSettings::QNxSettings;
  const UloRef<QNxUnitManager>& GetUnitManager() const { return Get<4>(); }
};

class QNxSketch3dSettings : public QNxSettings<std::wstring, UloRef<QNxUnitManager>> {
  ULO_PERSISTENT(QNxSketch3dSettings, UloIDed, 0)
  QNxSketch3dSettings() = default;

 public:
  using QNxSettings::QNxSettings;
  const std::wstring& GetBendRadius() const { return Get<0>(); }
  const UloRef<QNxUnitManager>& GetUnitManager() const { return Get<1>(); }
};

class QNxModelingSettings : public QNxSettings<std::wstring, std::wstring, UloRef<QNxUnitManager>, int, uint8_t> {
  ULO_PERSISTENT(QNxModelingSettings, UloIDed, 0)
  QNxModelingSettings() = default;

 public:
  // Takes four of the five values; the option at place 4 starts as 0 and is changed through
  // SetOption.
  QNxModelingSettings(std::wstring snapDist, std::wstring snapAngle, UloRef<QNxUnitManager> units, int dimensionType)
      : QNxSettings(std::move(snapDist), std::move(snapAngle), std::move(units), dimensionType, 0) {}
  const std::wstring& GetSnapAngle() const { return Get<1>(); }
  const UloRef<QNxUnitManager>& GetUnitManager() const { return Get<2>(); }
  // A new catalog-feature document takes it over.
  uint8_t GetOption() const { return Get<4>(); }
  void SetOption(uint8_t option) { Set<4>(option); }
};

class QNxDocDisplaySettings : public QNxSettings<std::vector<double>, bool, bool> {
  ULO_PERSISTENT(QNxDocDisplaySettings, UloIDed, 0)
  QNxDocDisplaySettings() = default;

 public:
  using QNxSettings::QNxSettings;
};

class QNxDocumentSettings : public QNxSettings<> {
  ULO_PERSISTENT(QNxDocumentSettings, UloIDed, 0)
 public:
  QNxDocumentSettings() = default;
};

class QNxSTLMeshSettings : public QNxSettings<> {
  ULO_PERSISTENT(QNxSTLMeshSettings, UloIDed, 0)
 public:
  QNxSTLMeshSettings() = default;
};
