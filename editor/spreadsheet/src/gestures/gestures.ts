import { dragDrawing } from "./dragDrawing.ts";
import { dragFrozenEdge } from "./dragFrozenEdge.ts";
import { fillByHandle } from "./fillByHandle.ts";
import type { GestureKind } from "./Gesture.ts";
import { insertCellsByPointer } from "./insertCellsByPointer.ts";
import { moveByBorder } from "./moveByBorder.ts";
import { moveByHeaders } from "./moveByHeaders.ts";
import { openListByButton } from "./openListByButton.ts";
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
  moveByBorder,
  dragFrozenEdge,
  moveByHeaders,
  openListByButton,
  selectByDrag,
];
