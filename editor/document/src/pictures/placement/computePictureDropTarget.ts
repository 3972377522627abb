import type { Point } from "@zorvy/graphics";
import {
  boundingBoxOf,
  containsPoint,
  distanceToRange,
  findPagePositions,
  type PageLayout,
  type PictureFrame,
  type PlacedLine,
} from "@zorvy/mapper";
import { TocIdentity, type TreePictureNode } from "@zorvy/zizove";
import { fieldsAround } from "../../fields/fieldsAround.ts";
import { characterAfter, startOf } from "../../positions/positions.ts";
import { hasTextWrapping } from "../wrapping.ts";
import { constrainGhostToPage, fitIntoCell } from "./limits.ts";
import {
  type Binding,
  bindingOf,
  getPictureDragOrigin,
  isPageBindingAvailable,
  offsetsFrom,
  type PictureOffsets,
} from "./offsets.ts";

/** In pixels; less than is visible on a screen. */
const TOLERANCE = 0.1;

/** A request to move a floating picture to a position on a page. */
export interface DropRequest {
  readonly picture: TreePictureNode;
  readonly ghostLocation: PictureFrame;
  /** If `undefined`, the picture keeps its present binding. */
  readonly binding?: Binding;
}

export interface PictureDropTarget extends PictureOffsets {
  /** The first line of the new anchor paragraph, in the column or cell that will contain the picture. */
  readonly line: PlacedLine;
  readonly binding: Binding;
  /** The final frame of the picture. */
  readonly frame: PictureFrame;
}

/**
 * Finds the new anchor paragraph of a dropped picture, and the offsets relative to it. Uses the `preferred` line unless
 * it is below the picture. Returns `undefined` if the page has no text of the picture's story.
 */
export function computePictureDropTarget(
  { picture, ghostLocation, binding: wanted }: DropRequest,
  page: PageLayout,
  preferred?: PlacedLine,
): PictureDropTarget | undefined {
  const binding = wanted && (wanted === "paragraph" || isPageBindingAvailable()) ? wanted : bindingOf(picture);
  const ghost = constrainGhostToPage(picture, ghostLocation, page);
  const corner = boundingBoxOf(ghost);
  const line =
    preferred && preferred.y <= corner.y + TOLERANCE
      ? preferred
      : findDropParagraph(paragraphStartsOn(page, picture), corner, binding);
  if (!line) return undefined;
  const fitted = fitIntoCell(picture, ghost, line);
  // Text can't wrap around a picture above its anchor paragraph.
  const frame =
    hasTextWrapping(picture) && binding === "paragraph" ? { ...fitted, y: Math.max(fitted.y, line.y) } : fitted;
  return { line, binding, frame, ...offsetsFrom(getPictureDragOrigin(line, binding), frame) };
}

/**
 * Returns the first line of each paragraph in each column or cell that can contain the picture. Excludes tables of
 * contents, whose updates would delete it.
 */
function paragraphStartsOn(page: PageLayout, { closestRoot: story }: TreePictureNode): PlacedLine[] {
  return [...findPagePositions(page).lines.values()]
    .flatMap((lines) => lines.filter(({ flow }, index) => flow !== lines[index - 1]?.flow))
    .filter(
      ({ paragraph, column, flow }) =>
        paragraph.closestRoot === story &&
        (column || !story.isRoot) &&
        !flow.rotatedCell &&
        !fieldsAround(characterAfter(startOf(paragraph)).from.node).some(TocIdentity.is),
    );
}

/**
 * Returns the paragraph that a point belongs to. Each paragraph has the area of its column or cell down to the next
 * one; points in the margins belong to the nearest paragraph.
 */
function findDropParagraph(starts: readonly PlacedLine[], point: Point, binding: Binding): PlacedLine | undefined {
  const cells = starts.flatMap(({ flow: { cell } }) => (cell && containsPoint(cell, point) ? [cell] : []));
  const [innermost] = binding === "page" ? [] : cells.sort((a, b) => a.width - b.width);
  const own = starts.filter(({ flow }) => flow.cell === innermost);
  const candidates = own.length ? own : starts;
  const isAbove = ({ y }: PlacedLine) => Number(y <= point.y + TOLERANCE);
  const across = ({ container }: PlacedLine) => distanceToRange(container.x, container.width, point.x);
  const down = ({ y }: PlacedLine) => Math.abs(y - point.y);
  return candidates.toSorted((a, b) => isAbove(b) - isAbove(a) || across(a) - across(b) || down(a) - down(b))[0];
}
