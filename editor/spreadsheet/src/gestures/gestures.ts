import { dragDrawing } from "../drawings/dragDrawing.ts";
import { fillByHandle } from "./fillByHandle.ts";
import type { GestureKind } from "./Gesture.ts";
import { moveByBorder } from "./moveByBorder.ts";
import { paintFormats } from "./paintFormats.ts";
import { pointAtCells } from "./pointAtCells.ts";
import { resizeLines } from "./resizeLines.ts";
import { selectByDrag } from "./selectByDrag.ts";

/** What a press on the sheet can begin. The first that wants it gets it. */
export const gestures: readonly GestureKind[] = [
  dragDrawing,
  resizeLines,
  pointAtCells,
  paintFormats,
  fillByHandle,
  moveByBorder,
  selectByDrag,
];
