/*
 * Defines the actions that apply a paragraph style and redefine one from the selection.
 * `updateStyle` calls `selectedStyle` afresh for its label, its enabled state and its run, so all
 * three follow the selection. The edits themselves are left to the two commands.
 */
import type { Action } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import type { StyleClass } from "@zorvy/zizove";
import { fileStore } from "../FileStore.ts";
import { paragraphSettingsStore } from "../paragraphs/ParagraphSettingsStore.ts";
import { keepSelectionInPlace } from "../selection/screen/keepReadingPosition.ts";
import { applyParagraphStyle } from "./applyParagraphStyle.ts";
import { styleNameOf } from "./galleryStyles.ts";
import { redefineStyleFromSelection } from "./redefineStyleFromSelection.ts";

const { t } = createMessages({
  style: { ru: "Стиль абзаца", en: "Paragraph style", tr: "Paragraf stili", kk: "Абзац мәнері" },
  update: {
    ru: "Обновить «{name}» по выделенному",
    en: "Update “{name}” from selection",
    tr: "“{name}” stilini seçime göre güncelle",
    kk: "«{name}» мәнерін бөлектелген бойынша жаңарту",
  },
  update_any: {
    ru: "Обновить стиль по выделенному",
    en: "Update style from selection",
    tr: "Stili seçime göre güncelle",
    kk: "Мәнерді бөлектелген бойынша жаңарту",
  },
});

/** Returns the common style of the selected paragraphs, or `undefined` if they have different ones. */
export function selectedStyle(): StyleClass | undefined {
  // Also `undefined` without a document.
  return fileStore.document?.styles.getById(paragraphSettingsStore.values.styleId);
}

/**
 * `satisfies` keeps the label's type as it is here, so the gallery can use it as text, although an
 * `Action` may have a function there, as `updateStyle` does.
 */
export const applyStyle = {
  name: "applyStyle",
  label: t("style"),
  edits: true,
  run: (styleId) => applyParagraphStyle(styleId),
} satisfies Action<string>;

export const updateStyle: Action = {
  name: "updateStyle",
  label() {
    const style = selectedStyle();
    return style ? t("update", { name: styleNameOf(style) }) : t("update_any");
  },
  icon: "refresh",
  edits: true,
  isEnabled: () => selectedStyle() !== undefined,
  run() {
    // Comes before the command, because new formatting can change the height of paragraphs above
    // the selection.
    keepSelectionInPlace();
    // The `!` relies on `isEnabled`, which requires a common style.
    redefineStyleFromSelection(selectedStyle()!.styleId);
  },
};
