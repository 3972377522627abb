import type { Action } from "@zorvy/editor-shared";
import { formatParagraphs } from "./formatParagraphs.ts";
import { t } from "./messages.ts";
import type { ParagraphSettings } from "./ParagraphSettings.ts";

/** What menus, the dialog and the ruler format paragraphs with. */
export const setParagraphSettings: Action<Partial<ParagraphSettings>> = {
  name: "setParagraphSettings",
  label: t("open_dialog"),
  edits: true,
  run: (change) => formatParagraphs(change),
};
