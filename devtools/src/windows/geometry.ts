import { clamp } from "@zorvy/utils";
import type { Edge, WindowConfig } from "../host/Plugin.ts";

export interface Size {
  readonly width: number;
  readonly height: number;
}

export interface Rect extends Size {
  readonly x: number;
  readonly y: number;
}

/** The part of a window that is dragged to resize it: the first letters of its edges, such as "n" or "se". */
export type ResizeGrip = "n" | "e" | "s" | "w" | "ne" | "nw" | "se" | "sw";

/**
 * How much of a window always stays visible at the right and lower edge of the page. In pixels, like all values here.
 */
export const MIN_VISIBLE_SIZE = 48;
/** The distance of a new window from the edges of the page. */
const MARGIN = 16;
/** The maximum distance between the pointer and an edge at which a window is docked. */
const SNAP_DISTANCE = 56;

/** Returns the initial position of a floating window. */
export function initialRect({ defaultSize, defaultPlacement = "center" }: WindowConfig, page: Size): Rect {
  const place = (free: number, isAtStart: boolean) => {
    if (defaultPlacement === "center") return Math.round(free / 2);
    return isAtStart ? Math.min(MARGIN, free) : Math.max(free - MARGIN, 0);
  };
  const freeWidth = Math.max(page.width - defaultSize.width, 0);
  const freeHeight = Math.max(page.height - defaultSize.height, 0);
  return {
    x: place(freeWidth, !defaultPlacement.endsWith("right")),
    y: place(freeHeight, !defaultPlacement.startsWith("bottom")),
    ...defaultSize,
  };
}

/**
 * Keeps a floating window visible, with at least its minimum size. A window that is larger than the page gets its
 * initial position and size.
 */
export function keepInPage(rect: Rect, page: Size, config: WindowConfig): Rect {
  const width = Math.max(rect.width, config.minWidth);
  const height = Math.max(rect.height, config.minHeight);
  if (width > page.width || height > page.height) return initialRect(config, page);
  return {
    x: clamp(rect.x, 0, Math.max(page.width - MIN_VISIBLE_SIZE, 0)),
    y: clamp(rect.y, 0, Math.max(page.height - MIN_VISIBLE_SIZE, 0)),
    width,
    height,
  };
}

/** Returns the edge to which a window is docked when a drag ends at this position. */
export function dockingEdgeAt(x: number, y: number, page: Size, edges: readonly Edge[]): Edge | undefined {
  const distances = { left: x, right: page.width - x, top: y, bottom: page.height - y };
  return (["left", "right", "top", "bottom"] as const).find(
    (edge) => edges.includes(edge) && distances[edge] <= SNAP_DISTANCE,
  );
}

/** Resizes a rectangle at one grip. The opposite edges stay in place. */
export function resizeRect(rect: Rect, grip: ResizeGrip, dx: number, dy: number, least: Size): Rect {
  const pull = (start: number, length: number, leastLength: number, atStart: boolean, atEnd: boolean, by: number) => {
    // The left and upper edges stay in the page, so that they can be dragged back.
    const moved = atStart ? clamp(by, -start, length - leastLength) : 0;
    return { start: start + moved, length: atEnd ? Math.max(length + by, leastLength) : length - moved };
  };
  const across = pull(rect.x, rect.width, least.width, grip.includes("w"), grip.includes("e"), dx);
  const down = pull(rect.y, rect.height, least.height, grip.includes("n"), grip.includes("s"), dy);
  return { x: across.start, y: down.start, width: across.length, height: down.length };
}
