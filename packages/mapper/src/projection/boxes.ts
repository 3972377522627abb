import type { Box } from "@zorvy/graphics";
import type { PlacedCell, PlacedFlow } from "./findPagePositions.ts";

/** A point relative to the top left corner of a page, in pixels at 100 % zoom. */
export type PagePoint = Pick<Box, "x" | "y">;

/** Whether a point is in a box or on its edge. `margin` enlarges the box on each side, or reduces it if negative. */
export function containsPoint({ x, y, width, height }: Box, point: PagePoint, margin = 0): boolean {
  return (
    point.x >= x - margin && point.x <= x + width + margin && point.y >= y - margin && point.y <= y + height + margin
  );
}

/** Returns the distance of a position from a range, or 0 within the range. */
export function distanceToRange(start: number, length: number, position: number): number {
  return Math.max(start - position, position - start - length, 0);
}

/** Converts a box in a flow to the page. Only changes it if the flow is in a cell with rotated text. */
export function flowBoxToPage({ rotatedCell: cell }: PlacedFlow, box: Box): Box {
  if (!cell) return box;
  const [along, across] = [box.x - cell.x, box.y - cell.y];
  const corner =
    cell.direction === "up"
      ? { x: cell.x + across, y: cell.y + cell.height - along - box.width }
      : { x: cell.x + cell.width - across - box.height, y: cell.y + along };
  return flowBoxToPage(cell.flow, { ...corner, width: box.height, height: box.width });
}

/** Converts a point in a cell to the coordinates of its content. */
export function toCellCoordinates(cell: PlacedCell, point: PagePoint): PagePoint {
  if (!cell.direction) return point;
  const [right, down] = [point.x - cell.x, point.y - cell.y];
  return cell.direction === "up"
    ? { x: cell.x + cell.height - down, y: cell.y + right }
    : { x: cell.x + down, y: cell.y + cell.width - right };
}
