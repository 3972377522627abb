import type { RefObject } from "react";
import { useLayer } from "./useLayer.ts";

/** Is told that the user wants something to go, and how they say so. */
export type CloseHandler = (event: Event, source: "esc" | "click") => void;

/** Asks something to go at Escape, and at a press outside of these elements, as long as it lies on top. */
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
