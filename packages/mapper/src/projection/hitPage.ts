import type { Box } from "@zorvy/graphics";
import type { HeaderFooterKind, MapperCursor, ModelTreeNode } from "@zorvy/zizove";
import type { FigureLayout, PageLayout } from "../layout/PageLayout.ts";
import { contains, type PagePoint, turnBox } from "./boxes.ts";
import { getCursorByOffset, pieceAt } from "./characters.ts";
import { findLineAt, isInStory } from "./findLine.ts";
import { type PlacedCell, type PlacedLine, placesOn } from "./placesOn.ts";

/** So far around its letters a line still wins over a picture behind it, in pixels. */
const TEXT_MARGIN = 2;

/** A picture or a shape where it stands on its page, before it is turned round its own middle. */
export interface PlacedPicture extends Box {
  readonly node: ModelTreeNode;
  readonly layer: "behind" | "inline" | "front";
  readonly figure: FigureLayout | undefined;
}

/** What lies at a point of a page. */
export interface PageHit {
  /** The nearest place in the story. Nothing on a page that has no text of it. */
  readonly textCursor: MapperCursor | undefined;
  readonly line: PlacedLine | undefined;
  /** The innermost cell that the cursor stands in. */
  readonly cell: PlacedCell | undefined;
  /** The picture, or else the node of the character, that the point is right on. Nothing beside the text. */
  readonly modelNode: ModelTreeNode | undefined;
  /** Text wins over a picture behind it. */
  readonly picture: PlacedPicture | undefined;
  /** The uppermost picture behind the text, whether text covers it or not. */
  readonly pictureBehindText: PlacedPicture | undefined;
  /** The part of the page, whatever the story. */
  readonly area: "body" | "notes" | HeaderFooterKind;
}

/** Looks at a point of a page for one story: the document for its body, or a header or a footer. Others take no hits. */
export function hitPage(page: PageLayout, point: PagePoint, story: ModelTreeNode): PageHit {
  const spot = findLineAt(page, point, story);
  const line = spot?.line;
  const piece = spot && pieceAt(spot.line.line, spot.point.x - spot.line.x);
  const box = line && piece && { x: line.x + piece.x, y: line.y, width: piece.width, height: line.line.height };
  const isOnText = box !== undefined && contains(box, spot!.point, TEXT_MARGIN);
  const cell = line?.flow.cell;
  const pictures = picturesOn(page).filter((picture) => contains(picture, point) && isInStory(picture.node, story));
  const top = pictures.at(-1);
  const isCovered = isOnText || (cell !== undefined && contains(turnBox(cell.flow, cell), point));
  const picture = top?.layer === "behind" && isCovered ? undefined : top;
  return {
    textCursor: spot && getCursorByOffset(spot.line.line, spot.point.x - spot.line.x),
    line,
    cell,
    modelNode: picture?.node ?? (isOnText ? piece!.node : undefined),
    picture,
    pictureBehindText: pictures.findLast(({ layer }) => layer === "behind"),
    area: areaAt(page, point),
  };
}

const known = new WeakMap<PageLayout, PlacedPicture[]>();

/** The pictures and shapes of a page, with those that others cover first. */
export function picturesOn(page: PageLayout): readonly PlacedPicture[] {
  let pictures = known.get(page);
  if (!pictures)
    known.set(page, (pictures = [...floatsOn(page, "behind"), ...inlinesOn(page), ...floatsOn(page, "front")]));
  return pictures;
}

function floatsOn({ floats }: PageLayout, layer: "behind" | "front"): PlacedPicture[] {
  return floats
    .filter(({ content, isBehindText }) => !content && isBehindText === (layer === "behind"))
    .map(({ x, y, width, height, node, figure }) => ({ x, y, width, height, node, figure, layer }));
}

function* inlinesOn(page: PageLayout): Generator<PlacedPicture> {
  for (const { line, flow, x, y } of [...placesOn(page).lines.values()].flat()) {
    for (const piece of line.pieces) {
      if (piece.kind !== "picture") continue;
      const { width, height, node, figure } = piece;
      const box = turnBox(flow, { x: x + piece.x, y: y + line.baseline - height, width, height });
      yield { ...box, node: node!, figure, layer: "inline" };
    }
  }
}

function areaAt({ body, notes, endnotes }: PageLayout, point: PagePoint): PageHit["area"] {
  if ([notes, endnotes].some((flow) => flow && contains(flow, point))) return "notes";
  if (point.y < body.y) return "header";
  return point.y > body.y + body.height ? "footer" : "body";
}
