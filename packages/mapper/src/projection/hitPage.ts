import type { HeaderFooterKind, MapperCursor, ModelTreeNode } from "@zorvy/zizove";
import type { PageLayout } from "../layout/PageLayout.ts";
import { containsPoint, flowBoxToPage, type PagePoint } from "./boxes.ts";
import { findPiece, getCursorByOffset } from "./characters.ts";
import { findLineAt, isInStory } from "./findLine.ts";
import type { PlacedCell, PlacedLine } from "./findPagePositions.ts";
import { findPictures, type PlacedPicture } from "./findPictures.ts";
import { isOnFrame } from "./PictureFrame.ts";

/** The distance around a line in which clicks select the text and not a picture behind it, in pixels. */
const TEXT_MARGIN = 2;

/** The content at a point of a page. */
export interface PageHit {
  /** The nearest position in the text, or `undefined` if the page has no such text. */
  readonly textCursor: MapperCursor | undefined;
  readonly line: PlacedLine | undefined;
  /** The innermost cell that contains the cursor. */
  readonly cell: PlacedCell | undefined;
  /** The picture or the node of the character exactly at the point, or `undefined` outside the text. */
  readonly modelNode: ModelTreeNode | undefined;
  /** The picture at the point. Text takes precedence over pictures behind it. */
  readonly picture: PlacedPicture | undefined;
  /** The topmost picture behind the text, whether or not text covers it. */
  readonly pictureBehindText: PlacedPicture | undefined;
  /** The part of the page, independent of `story`. */
  readonly area: "body" | "notes" | HeaderFooterKind;
}

/**
 * Returns the content at a point of a page. `story` is the root of the text to search: the document for its body, or a
 * header or footer. All other text is ignored.
 */
export function hitPage(page: PageLayout, point: PagePoint, story: ModelTreeNode): PageHit {
  const spot = findLineAt(page, point, story);
  const line = spot?.line;
  const piece = spot && findPiece(spot.line.line, spot.point.x - spot.line.x);
  const box = line && piece && { x: line.x + piece.x, y: line.y, width: piece.width, height: line.line.height };
  const isOnText = box !== undefined && containsPoint(box, spot!.point, TEXT_MARGIN);
  const cell = line?.flow.cell;
  const pictures = findPictures(page).filter(({ frame, node }) => isOnFrame(frame, point) && isInStory(node, story));
  const top = pictures.at(-1);
  const isCovered = isOnText || (cell !== undefined && containsPoint(flowBoxToPage(cell.flow, cell), point));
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

function areaAt({ body, notes, endnotes }: PageLayout, point: PagePoint): PageHit["area"] {
  if ([notes, endnotes].some((flow) => flow && containsPoint(flow, point))) return "notes";
  if (point.y < body.y) return "header";
  return point.y > body.y + body.height ? "footer" : "body";
}
