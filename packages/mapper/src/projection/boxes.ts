import type { Box } from "@zorvy/graphics";
import type { PlacedCell, PlacedFlow } from "./placesOn.ts";

/** From the corner of a page, in pixels at zoom 1. */
export type PagePoint = Pick<Box, "x" | "y">;

/** Whether a point lies in a box or on its edge. A margin widens the box on every side, or narrows it. */
export function contains({ x, y, width, height }: Box, point: PagePoint, margin = 0): boolean {
  return (
    point.x >= x - margin && point.x <= x + width + margin && point.y >= y - margin && point.y <= y + height + margin
  );
}

/** How far a place lies outside a stretch. */
export function distanceTo(start: number, length: number, place: number): number {
  return Math.max(start - place, place - start - length, 0);
}

/** Where a box of a flow shows on the page, if the flow is in a cell whose text is turned. */
export function turnBox({ turned: cell }: PlacedFlow, box: Box): Box {
  if (!cell) return box;
  const [along, across] = [box.x - cell.x, box.y - cell.y];
  const corner =
    cell.direction === "up"
      ? { x: cell.x + across, y: cell.y + cell.height - along - box.width }
      : { x: cell.x + cell.width - across - box.height, y: cell.y + along };
  return turnBox(cell.flow, { ...corner, width: box.height, height: box.width });
}

/** Where a point on a cell lies in its content. */
export function intoCell(cell: PlacedCell, point: PagePoint): PagePoint {
  if (!cell.direction) return point;
  const [right, down] = [point.x - cell.x, point.y - cell.y];
  return cell.direction === "up"
    ? { x: cell.x + cell.height - down, y: cell.y + right }
    : { x: cell.x + down, y: cell.y + cell.width - right };
}
