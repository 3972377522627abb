import type { Action } from "@zorvy/editor-shared";
import { type PasteMode, pasteOptionsStore } from "./PasteOptionsStore.ts";

/** Repeats the last paste in another way. */
export const switchPasteMode: Action<PasteMode> = {
  name: "SwitchPaste",
  edits: true,
  run: (mode) => pasteOptionsStore.switchTo(mode),
};

/** Opens or closes the menu of the button below the pasted cells. */
export const openPasteOptions: Action = {
  name: "OpenPasteOptions",
  keys: ["Mod+Alt+KeyV"],
  worksAnywhere: "outsideFields",
  isEnabled: () => !!pasteOptionsStore.lastPaste,
  run: () => document.querySelector<HTMLElement>(".zrv-paste-options button")?.click(),
};
