import type { Action } from "@zorvy/editor-shared";
import { type PasteMode, pasteOptionsStore } from "./PasteOptionsStore.ts";

/** Exchanges the last paste for one of another kind. */
export const switchPaste: Action<PasteMode> = {
  name: "SwitchPaste",
  edits: true,
  run: (mode) => pasteOptionsStore.switchTo(mode),
};
