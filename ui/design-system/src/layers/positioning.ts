import { clamp } from "@zorvy/utils";
import type { RefObject } from "react";
import "./floating.css";

type Side = "top" | "bottom" | "left" | "right";

/** The preferred side of the anchor, and the edges that are aligned. Without the latter, the popup is centred. */
export type Placement = Side | `${Side}-${"start" | "end"}`;

/** A rectangle, or a point if it has no size, in pixels from the top left corner of the window. */
export interface AnchorRect {
  x: number;
  y: number;
  width?: number;
  height?: number;
}

/**
 * The object next to which a popup is placed. The popup follows an element automatically, and a rectangle when a new
 * one is passed.
 */
export type Anchor = Element | RefObject<Element | null> | { getBoundingClientRect(): DOMRect } | AnchorRect;

/** Minimum distance between a popup and the edge of the window. */
const WINDOW_MARGIN = 8;

/** Returns the properties of a positioner that keeps its popup inside the window. */
export function positioning(placement: Placement, offset: number, anchor?: Anchor) {
  const [side, align = "center"] = placement.split("-") as [Side, ("start" | "end")?];
  return {
    className: "tessel-positioner",
    positionMethod: "fixed",
    anchor: anchor && isRect(anchor) ? { getBoundingClientRect: () => insideWindow(anchor) } : anchor,
    side,
    align,
    sideOffset: offset,
    // If there isn't enough space on the left and right, the popup covers its anchor. Above and below, it is shortened
    // instead.
    sticky: side === "left" || side === "right",
    collisionPadding: WINDOW_MARGIN,
    collisionAvoidance: { side: "flip", align: "shift", fallbackAxisSide: "none" },
  } as const;
}

/** Whether an event target is inside an anchor element. */
export function isOnAnchor(anchor: Anchor, target: EventTarget | null): boolean {
  const element = "current" in anchor ? anchor.current : anchor;
  return element instanceof Element && target instanceof Node && element.contains(target);
}

/** Moves an anchor rectangle into the window, because a popup would follow it outside. */
function insideWindow({ x, y, width = 0, height = 0 }: AnchorRect): DOMRect {
  const across = (position: number) => clamp(position, WINDOW_MARGIN, innerWidth - WINDOW_MARGIN);
  const down = (position: number) => clamp(position, WINDOW_MARGIN, innerHeight - WINDOW_MARGIN);
  return new DOMRect(across(x), down(y), across(x + width) - across(x), down(y + height) - down(y));
}

function isRect(anchor: Anchor): anchor is AnchorRect {
  return !("current" in anchor || "getBoundingClientRect" in anchor);
}
