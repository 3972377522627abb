import type { Action, Feature } from "@zorvy/editor-shared";
import { editorSelection } from "../places/EditorSelection.ts";
import { clipboardService } from "./ClipboardService.ts";
import { contentDragging } from "./drag/ContentDragging.ts";
import { t } from "./messages.ts";

const hasSelection = () => editorSelection.kind !== "caret";

const actions: readonly Action[] = [
  {
    name: "cut",
    label: t("cut"),
    icon: "cut",
    keys: ["Mod+KeyX", "Shift+Delete"],
    edits: true,
    isEnabled: hasSelection,
    run: () => clipboardService.cut(),
  },
  {
    name: "copy",
    label: t("copy"),
    icon: "copy",
    keys: ["Mod+KeyC", "Mod+Insert"],
    isEnabled: hasSelection,
    run: () => clipboardService.copy(),
  },
  {
    name: "paste",
    label: t("paste"),
    icon: "paste",
    keys: ["Mod+KeyV", "Shift+Insert"],
    repeats: true,
    pastes: true,
    edits: true,
    run: () => clipboardService.paste(),
  },
  {
    name: "pasteWithoutFormatting",
    badge: "PASTE_WITHOUT_FORMATTING_NEW_TAG",
    label: t("paste_text"),
    icon: "pasteText",
    keys: ["Mod+Shift+KeyV"],
    repeats: true,
    pastes: true,
    edits: true,
    run: () => clipboardService.paste({ isPlain: true }),
  },
];

/** Cutting, copying and pasting, and dragging what is selected. */
export const clipboardFeature: Feature = {
  actions,
  menus: { edit: [{ order: 20, entries: actions }] },
  contextMenu: [{ order: 20, entries: actions }],
  services: [contentDragging],
};
