import { copyFormatStore } from "../clipboard/CopyFormatStore.ts";
import type { GestureKind } from "./Gesture.ts";
import { selectByDrag } from "./selectByDrag.ts";

/** While the format painter is on, dragging applies the copied formatting to the selected cells. */
export const paintFormats: GestureKind = {
  begin(press) {
    const selecting = copyFormatStore.isCopyFormatMode && selectByDrag.begin(press);
    if (!selecting) return undefined;
    return {
      move: (place) => selecting.move(place),
      end() {
        selecting.end?.();
        void copyFormatStore.applyFormatSettings();
      },
      cancel: () => {},
      isSelecting: true,
    };
  },
  cursorAt: () => (copyFormatStore.isCopyFormatMode ? "copy" : undefined),
};
