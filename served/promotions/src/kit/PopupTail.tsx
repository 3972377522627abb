import type { Ref } from "react";
import { useForkRef } from "./registry/references.ts";

export interface PopupTailProps {
  /** Tells whoever places the popup where its tail is. */
  placeRef: Ref<Element>;
  tailRef?: Ref<Element> | undefined;
  /** In pixels; the style sheet knows one, too. */
  size?: number | undefined;
}

/** Points up at what a popup is about. The style sheet turns it. */
export function PopupTail({ placeRef, tailRef, size }: PopupTailProps) {
  return (
    <svg
      ref={useForkRef(placeRef, tailRef)}
      className="Popup2-Tail"
      viewBox="0 0 24 24"
      style={{ width: size, height: size }}
      aria-hidden
    >
      <path d="M12 16C15 16 18 24 24 24H0C6 24 9 16 12 16Z" />
    </svg>
  );
}
