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
import type { TreePictureNode } from "@zorvy/zizove";
import { takesSpace } from "../wrapping.ts";
import { constrainGhostToPage, fitIntoCell } from "./limits.ts";
import {
  type Binding,
  bindingOf,
  getPictureDragOrigin,
  isPageBindingAvailable,
  offsetsFrom,
  type PictureOffsets,
} from "./offsets.ts";

/** Less than shows on a screen, in pixels. */
const TOLERANCE = 0.1;

/** A floating picture is to stand at a place of a page. */
export interface DropRequest {
  readonly picture: TreePictureNode;
  readonly ghostLocation: PictureFrame;
  /** Without one, the picture keeps its own. */
  readonly binding?: Binding;
}

export interface PictureDropTarget extends PictureOffsets {
  /** The line with which the target paragraph begins, in the column or cell where the picture goes. */
  readonly line: PlacedLine;
  readonly binding: Binding;
  /** Where the picture will be. */
  readonly frame: PictureFrame;
}

/**
 * Finds the paragraph that a dropped picture belongs to, and its offsets from there. A line that is `preferred` is
 * taken unless it lies below the picture. Nothing on a page without text of the picture's story.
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
  // Text doesn't make way for a picture above the paragraph that it goes with.
  const frame = takesSpace(picture) && binding === "paragraph" ? { ...fitted, y: Math.max(fitted.y, line.y) } : fitted;
  return { line, binding, frame, ...offsetsFrom(getPictureDragOrigin(line, binding), frame) };
}

/** The first line of each paragraph in each column or cell, as far as it can hold the picture. */
function paragraphStartsOn(page: PageLayout, { closestRoot: story }: TreePictureNode): PlacedLine[] {
  return [...findPagePositions(page).lines.values()]
    .flatMap((lines) => lines.filter(({ flow }, index) => flow !== lines[index - 1]?.flow))
    .filter(
      ({ paragraph, column, flow }) => paragraph.closestRoot === story && (column || !story.isRoot) && !flow.turned,
    );
}

/** Each paragraph has a band of its column or cell, down to the next one. Margins belong to what lies nearest. */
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
