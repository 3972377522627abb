import type { Action } from "@zorvy/editor-shared";
import { formatParagraphs } from "./formatParagraphs.ts";
import { t } from "./messages.ts";
import type { ParagraphSettings } from "./ParagraphSettings.ts";

/** Formats paragraphs from menus, the dialog and the ruler. */
export const setParagraphSettings: Action<Partial<ParagraphSettings>> = {
  name: "setParagraphSettings",
  label: t("open_dialog"),
  edits: true,
  run: (change) => formatParagraphs(change),
};
