export { pasteEvents } from "../input/PasteEvents.ts";
export { type CopyOfCells, cellsOnClipboard, isFromCopy } from "./CellsOnClipboard.ts";
export { crossWindowDrag, isOutsideWindow } from "./CrossWindowDrag.ts";
export { clipboardCommandProps } from "./clipboardCommandProps.ts";
export { ensureCopyAllowed } from "./ensureCopyAllowed.ts";
export { FORMAT_COLOR_ATTRIBUTE } from "./formatColor.ts";
export { ITEM_LABEL_ATTRIBUTE } from "./itemLabel.ts";
export type { ClipboardContent } from "./LastCopy.ts";
export { showPasteIncomplete } from "./showPasteIncomplete.ts";
export {
  type ClipboardUse,
  onClipboardUse,
  prepareClipboardRead,
  writeClipboard,
  writeClipboardSync,
} from "./systemClipboard.ts";
