import { createMessages } from "@zorvy/i18n";
import { useMemo } from "react";
import { ComboBox } from "../fields/ComboBox.tsx";
import type { FieldProps } from "../fields/Field.tsx";
import { fuzzyFilter } from "../lists/fuzzyFilter.ts";
import type { MenuEntries, MenuItem } from "../menus/MenuItem.ts";
import "./FontPicker.css";

const { t } = createMessages({
  font: { ru: "Шрифт", en: "Font", tr: "Yazı tipi", kk: "Қаріп" },
  used: { ru: "В этом файле", en: "In this file", tr: "Bu dosyada", kk: "Осы файлда" },
  all: { ru: "Все шрифты", en: "All fonts", tr: "Tüm yazı tipleri", kk: "Барлық қаріптер" },
});

export interface FontPickerProps extends Partial<FieldProps> {
  /** `undefined` for a selection with several fonts. */
  value: string | undefined;
  /** Called with a font name, which may be one that isn't in the list. */
  onChange(name: string): void;
  /** Called when the list opens. */
  fonts(): readonly string[];
  /** Returns the fonts at the top of the list. */
  usedFonts?(): readonly string[];
  /** Returns the CSS families for a font, if they differ from its name. */
  familyOf?(name: string): string;
}

/** A field for choosing a font. Its list shows each font in its own typeface and is filtered by the typed text. */
export function FontPicker({ value, onChange, fonts, usedFonts, familyOf = CSS.escape, ...field }: FontPickerProps) {
  const items = useMemo(() => {
    const row = (name: string, group = ""): MenuItem => ({
      itemKey: group + name,
      label: (
        <span className="tessel-font-sample" style={{ fontFamily: `${familyOf(name)}, var(--tessel-font-family)` }}>
          {name}
        </span>
      ),
      isSelected: name === value,
      onAction: () => onChange(name),
    });
    return (typed: string | undefined): MenuEntries => {
      const used = usedFonts?.() ?? [];
      if (typed?.trim()) return findFonts([...new Set([...fonts(), ...used])], typed).map((name) => row(name));
      return [
        { itemKey: "used", label: t("used"), items: used.map((name) => row(name, "used:")) },
        { itemKey: "all", label: used.length ? t("all") : undefined, items: fonts().map((name) => row(name)) },
      ];
    };
  }, [value, onChange, fonts, usedFonts, familyOf]);

  const enterName = (text: string) => {
    const name = text.trim();
    if (name) onChange(name);
    return name !== "";
  };

  return (
    <ComboBox
      label={t("font")}
      isLabelHidden
      width={148}
      {...field}
      value={value ?? ""}
      items={items}
      prefersFirstRow
      onEnterText={enterName}
    />
  );
}

function findFonts(names: string[], typed: string): string[] {
  return fuzzyFilter(names, {
    selector: (name) => name,
    tiebreakers: [(first, second) => first.item.length - second.item.length],
    typoSearch: true,
  })(typed);
}
