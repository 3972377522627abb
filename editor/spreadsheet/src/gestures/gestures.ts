import type { GestureStart } from "./Gesture.ts";
import { pointAtCells } from "./pointAtCells.ts";
import { selectByDrag } from "./selectByDrag.ts";

/** What a press on the sheet can begin. The first that wants it gets it. */
export const gestures: readonly GestureStart[] = [pointAtCells, selectByDrag];
