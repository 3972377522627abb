import type { Ref } from "react";
import { useForkRef } from "./registry/references.ts";

export interface PopupTailProps {
  /** Lets the popup calculate the position of the tail. */
  placeRef: Ref<Element>;
  tailRef?: Ref<Element> | undefined;
  /** In pixels. By default, the style sheet determines the size. */
  size?: number | undefined;
}

/** The tail of a popup, drawn pointing up. The style sheet rotates it. */
export function PopupTail({ placeRef, tailRef, size }: PopupTailProps) {
  return (
    <svg
      ref={useForkRef(placeRef, tailRef)}
      className="Popup2-Tail"
      viewBox="0 0 24 24"
      style={{ width: size, height: size }}
      aria-hidden
    >
      <path className="Popup2-TailFill" d="M12 16C15 16 18 24 24 24H0C6 24 9 16 12 16Z" />
      <path
        className="Popup2-TailBorder"
        d="M0 23C3 23 5 20.9 6.4 19.3 7.6 17.8 8.9 16.6 9 16.5 9.9 15.5 10.9 15 12 15 13.1 15 14.1 15.5 15 16.5 15.1 16.6 16.4 17.8 17.6 19.3 19 20.9 21 23 24 23H20.4C18.6 22.2 17.2 20.6 15.9 19 14.4 17.1 13.4 16 12 16 10.6 16 9.6 17.1 8.1 19 6.8 20.6 5.4 22.2 3.6 23Z"
      />
    </svg>
  );
}
