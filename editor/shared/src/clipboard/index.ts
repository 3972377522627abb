export { pasteEvents } from "../input/PasteEvents.ts";
export { type CopyOfCells, cellsOnClipboard, isOfCopy } from "./CellsOnClipboard.ts";
export { clipboardLooks } from "./clipboardLooks.ts";
export { dragBetweenWindows, isOutsideWindow } from "./DragBetweenWindows.ts";
export { FORMAT_COLOR } from "./formatColor.ts";
export { ITEM_LABEL } from "./itemLabel.ts";
export type { ClipboardContent } from "./LastCopy.ts";
export { mayCopy } from "./mayCopy.ts";
export { showPasteIncomplete } from "./showPasteIncomplete.ts";
export {
  type ClipboardUse,
  clipboardReader,
  onClipboardUse,
  putOnClipboard,
  writeClipboard,
} from "./systemClipboard.ts";
