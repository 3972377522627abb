export { pasteEvents } from "../input/PasteEvents.ts";
export { type CopyOfCells, cellsOnClipboard, isFromCopy } from "./CellsOnClipboard.ts";
export { clipboardCommandProps } from "./clipboardCommandProps.ts";
export { dragBetweenWindows, isOutsideWindow } from "./DragBetweenWindows.ts";
export { ensureCopyAllowed } from "./ensureCopyAllowed.ts";
export { FORMAT_COLOR } from "./formatColor.ts";
export { ITEM_LABEL } from "./itemLabel.ts";
export type { ClipboardContent } from "./LastCopy.ts";
export { showPasteIncomplete } from "./showPasteIncomplete.ts";
export {
  type ClipboardUse,
  clipboardReader,
  onClipboardUse,
  putOnClipboard,
  writeClipboard,
} from "./systemClipboard.ts";
