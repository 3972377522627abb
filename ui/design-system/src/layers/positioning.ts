import type { RefObject } from "react";
import "./floating.css";

type Side = "top" | "bottom" | "left" | "right";

/** The side of its anchor that a pop-up prefers, and the edge at which they line up; without one it is centred. */
export type Placement = Side | `${Side}-${"start" | "end"}`;

/** A rectangle or, without a size, a point, in pixels from the corner of the window. */
export interface AnchorRect {
  x: number;
  y: number;
  width?: number;
  height?: number;
}

/** What a pop-up stands beside. It follows an element by itself, and a rectangle when it is given a new one. */
export type Anchor = Element | RefObject<Element | null> | { getBoundingClientRect(): DOMRect } | AnchorRect;

/** How near a pop-up comes to the edge of the window. */
const WINDOW_MARGIN = 8;

/** The properties of a positioner that keeps its pop-up inside the window. */
export function positioning(placement: Placement, offset: number, anchor?: Anchor) {
  const [side, align = "center"] = placement.split("-") as [Side, ("start" | "end")?];
  return {
    className: "tessel-positioner",
    positionMethod: "fixed",
    anchor: anchor && isRect(anchor) ? { getBoundingClientRect: () => DOMRect.fromRect(anchor) } : anchor,
    side,
    align,
    sideOffset: offset,
    collisionPadding: WINDOW_MARGIN,
    collisionAvoidance: { side: "flip", align: "shift", fallbackAxisSide: "none" },
  } as const;
}

/** Whether an event happened on an anchor that is an element. */
export function isOnAnchor(anchor: Anchor, target: EventTarget | null): boolean {
  const element = "current" in anchor ? anchor.current : anchor;
  return element instanceof Element && target instanceof Node && element.contains(target);
}

function isRect(anchor: Anchor): anchor is AnchorRect {
  return !("current" in anchor || "getBoundingClientRect" in anchor);
}
