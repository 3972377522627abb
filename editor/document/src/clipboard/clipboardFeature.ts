/*
 * Registers the clipboard commands with the editor. One list of actions supplies the commands, the
 * edit menu and the context menu, so an entry added there reaches all three. Each action delegates
 * to the clipboard service, while dragging is attached as a service of its own.
 */
import type { Action, Feature } from "@zorvy/editor-shared";
import { clipboardCommandProps } from "@zorvy/editor-shared/clipboard";
import { editorSelection } from "../positions/EditorSelection.ts";
import { clipboardService } from "./ClipboardService.ts";
import { contentDragging } from "./drag/ContentDragging.ts";
import { t } from "./messages.ts";

/**
 * Reads the selection anew on each call. Any kind except a caret counts, since a caret has nothing
 * to copy.
 */
const hasSelection = () => editorSelection.kind !== "caret";

/**
 * `name` follows the spread so that it wins over a shared property.
 */
const actions: readonly Action[] = [
  { ...clipboardCommandProps.cut, name: "cut", isEnabled: hasSelection, run: () => clipboardService.cut() },
  { ...clipboardCommandProps.copy, name: "copy", isEnabled: hasSelection, run: () => clipboardService.copy() },
  { ...clipboardCommandProps.paste, name: "paste", run: () => clipboardService.paste() },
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

/** Cutting, copying and pasting, and dragging the selection. */
export const clipboardFeature: Feature = {
  actions,
  menus: { edit: [{ order: 20, entries: actions }] },
  contextMenu: [{ order: 20, entries: actions }],
  services: [contentDragging],
};
