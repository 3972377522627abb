import { dragDrawing } from "./dragDrawing.ts";
import { dragFreezeLine } from "./dragFreezeLine.ts";
import { fillByHandle } from "./fillByHandle.ts";
import type { GestureKind } from "./Gesture.ts";
import { insertCellsByPointer } from "./insertCellsByPointer.ts";
import { moveCellsByBorder } from "./moveCellsByBorder.ts";
import { moveLinesByHeaders } from "./moveLinesByHeaders.ts";
import { openDropDownByClick } from "./openDropDownByClick.ts";
import { paintFormats } from "./paintFormats.ts";
import { resizeLines } from "./resizeLines.ts";
import { selectByDrag } from "./selectByDrag.ts";
import { touchSheet } from "./touchSheet.ts";

/** The gestures on the sheet. The first one that accepts a press handles it. */
export const gestures: readonly GestureKind[] = [
  dragDrawing,
  touchSheet,
  resizeLines,
  insertCellsByPointer,
  paintFormats,
  fillByHandle,
  moveCellsByBorder,
  dragFreezeLine,
  moveLinesByHeaders,
  openDropDownByClick,
  selectByDrag,
];
