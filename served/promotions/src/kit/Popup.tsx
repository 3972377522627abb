import type { Placement } from "@zorvy/design-system";
import { FloatingBox, type FloatingBoxProps } from "@zorvy/design-system/floating";
import { blockClass } from "./blockClass.ts";
import "./Popup.css";

export type Direction = Placement;

export interface PopupProps extends Omit<FloatingBoxProps, "placement"> {
  visible: boolean;
  /** Where it should stand, by preference. */
  direction?: Direction | readonly Direction[] | undefined;
}

/** A few words that float beside an element, as an advertisement's details. */
export function Popup({ visible, direction, className, ...box }: PopupProps) {
  if (!visible) return null;
  return (
    <FloatingBox
      {...box}
      placement={direction}
      className={blockClass("Popup2", { visible, view: "default" }, className)}
    />
  );
}
