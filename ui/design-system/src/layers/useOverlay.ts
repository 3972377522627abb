import type { RefObject } from "react";
import { useLayer } from "./useLayer.ts";

/** Called when the user wants to close a layer, with the kind of action. */
export type CloseHandler = (event: Event, source: "esc" | "click") => void;

/** Calls `onClose` for Escape, and for a press outside the elements `own`, if this is the top layer. */
export function useOverlay(
  isOpen: boolean,
  onClose: CloseHandler | undefined,
  own: readonly RefObject<unknown>[],
): void {
  useLayer(isOpen, onClose && ((event) => onClose(event, "esc")), {
    onPress(event) {
      const isOwn = own.some(({ current }) => current instanceof Element && current.contains(event.target as Node));
      if (!isOwn) onClose?.(event, "click");
    },
  });
}
