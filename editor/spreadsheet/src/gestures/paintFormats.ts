import { copyFormatStore } from "../clipboard/CopyFormatStore.ts";
import type { GestureKind } from "./Gesture.ts";
import { selectByDrag } from "./selectByDrag.ts";

/** While the format painter is on, what is selected by dragging gets the copied formats. */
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
