import { Region } from "@zorvy/editor-shared";
import type { KeyboardEvent } from "react";

/** What the element of a promotion needs beside which the user works on: F6 leads into it, and only there Escape closes it. */
export function besideDocument(onClose: () => void) {
  return {
    "data-region": Region.Promotion,
    onKeyDown(event: KeyboardEvent) {
      if (event.key !== "Escape" || event.nativeEvent.isComposing) return;
      event.preventDefault();
      onClose();
    },
  };
}
