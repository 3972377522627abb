import { clamp } from "@zorvy/utils";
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
    anchor: anchor && isRect(anchor) ? { getBoundingClientRect: () => insideWindow(anchor) } : anchor,
    side,
    align,
    sideOffset: offset,
    // Where neither side has room, it covers its anchor. Above and below it gets shorter instead.
    sticky: side === "left" || side === "right",
    collisionPadding: WINDOW_MARGIN,
    collisionAvoidance: { side: "flip", align: "shift", fallbackAxisSide: "none" },
  } as const;
}

/** Whether an event happened on an anchor that is an element. */
export function isOnAnchor(anchor: Anchor, target: EventTarget | null): boolean {
  const element = "current" in anchor ? anchor.current : anchor;
  return element instanceof Element && target instanceof Node && element.contains(target);
}

/** A pop-up never lets go of its anchor, and would follow it out of the window. */
function insideWindow({ x, y, width = 0, height = 0 }: AnchorRect): DOMRect {
  const across = (position: number) => clamp(position, WINDOW_MARGIN, innerWidth - WINDOW_MARGIN);
  const down = (position: number) => clamp(position, WINDOW_MARGIN, innerHeight - WINDOW_MARGIN);
  return new DOMRect(across(x), down(y), across(x + width) - across(x), down(y + height) - down(y));
}

function isRect(anchor: Anchor): anchor is AnchorRect {
  return !("current" in anchor || "getBoundingClientRect" in anchor);
}
