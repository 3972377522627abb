import { clamp } from "@zorvy/utils";

export interface Size {
  width: number;
  height: number;
}

export interface Point {
  x: number;
  y: number;
}

export interface Bounds extends Point, Size {}

/**
 * The size of the border that a Linux desktop may draw around a window. The browser's sizes and positions don't include
 * it.
 */
const BORDER = { top: 40, side: 6, bottom: 8 };

/**
 * Returns a position and size at which the window is completely visible: as near to `position` as possible, or centred.
 */
export function fitToScreen(wanted: Size, position: Point | undefined, area: Bounds): Bounds {
  const width = Math.min(wanted.width, area.width - 2 * BORDER.side);
  const height = Math.min(wanted.height, area.height - BORDER.top - BORDER.bottom);
  const right = area.x + area.width - BORDER.side - width;
  const bottom = area.y + area.height - BORDER.bottom - height;
  if (position) return { x: clamp(position.x, area.x, right), y: clamp(position.y, area.y, bottom), width, height };
  const left = area.x + BORDER.side;
  const top = area.y + BORDER.top;
  return { x: Math.round((left + right) / 2), y: Math.round((top + bottom) / 2), width, height };
}
