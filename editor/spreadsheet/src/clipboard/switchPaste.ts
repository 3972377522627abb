import type { Action } from "@zorvy/editor-shared";
import { type PasteMode, pasteOptionsStore } from "./PasteOptionsStore.ts";

/** Exchanges the last paste for one of another kind. */
export const switchPaste: Action<PasteMode> = {
  name: "SwitchPaste",
  edits: true,
  run: (mode) => pasteOptionsStore.switchTo(mode),
};

/** Opens the list of the button that stands below what has just been pasted, and closes it again. */
export const openPasteOptions: Action = {
  name: "OpenPasteOptions",
  keys: ["Mod+Alt+KeyV"],
  worksAnywhere: "outsideFields",
  isEnabled: () => !!pasteOptionsStore.lastPaste,
  run: () => document.querySelector<HTMLElement>(".zrv-paste-options button")?.click(),
};
