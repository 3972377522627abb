import { type ModelTreeNode, PictureKind } from "@zorvy/zizove";
import type { FigureLayout, PageLayout, PicturePiece } from "../layout/PageLayout.ts";
import { flowBoxToPage } from "./boxes.ts";
import { findPagePositions, type PlacedFlow, type PlacedLine } from "./findPagePositions.ts";
import { moveFrameEdges, type PictureFrame, pictureAngleOf } from "./PictureFrame.ts";

/** A picture or shape with its position on the page. */
export interface PlacedPicture {
  readonly node: ModelTreeNode;
  readonly layer: "behind" | "inline" | "front";
  readonly figure: FigureLayout | undefined;
  readonly frame: PictureFrame;
}

const known = new WeakMap<PageLayout, PlacedPicture[]>();

/** Returns the pictures and shapes of a page, ordered from back to front. */
export function findPictures(page: PageLayout): readonly PlacedPicture[] {
  let pictures = known.get(page);
  if (!pictures)
    known.set(page, (pictures = [...floatsOn(page, "behind"), ...inlinesOn(page), ...floatsOn(page, "front")]));
  return pictures;
}

/** Returns the position of a picture or shape on a page, or `undefined` if it is on another one. */
export function findPictureFrame(node: ModelTreeNode, page: PageLayout): PictureFrame | undefined {
  return findPictures(page).find((picture) => picture.node === node)?.frame;
}

function floatsOn({ floats }: PageLayout, layer: "behind" | "front"): PlacedPicture[] {
  return floats
    .filter(({ content, isBehindText }) => !content && isBehindText === (layer === "behind"))
    .map(({ x, y, width, height, node, figure }) => {
      const frame = { x, y, width, height, angle: PictureKind.is(node) ? pictureAngleOf(node) : angleOfFigure(figure) };
      return { node, layer, figure, frame };
    });
}

function* inlinesOn(page: PageLayout): Generator<PlacedPicture> {
  for (const placed of [...findPagePositions(page).lines.values()].flat()) {
    for (const piece of placed.line.pieces) {
      if (piece.kind !== "picture") continue;
      yield { node: piece.node!, layer: "inline", figure: piece.figure, frame: frameInLine(piece, placed) };
    }
  }
}

function frameInLine(
  { x: left, width, height, node, figure }: PicturePiece,
  { line, flow, x, y }: PlacedLine,
): PictureFrame {
  const region = flowBoxToPage(flow, { x: x + left, y: y + line.baseline - height, width, height });
  const cellAngle = angleOfFlow(flow);
  const corner = { x: region.x + (region.width - width) / 2, y: region.y + (region.height - height) / 2 };
  const frame = { ...corner, width, height, angle: cellAngle + angleOfFigure(figure) };
  if (!PictureKind.is(node)) return frame;
  // The size in a line includes the space for shadows and rotation.
  const { l = 0, t = 0, r = 0, b = 0 } = node.drawing?.effectExtent ?? {};
  return { ...moveFrameEdges(frame, { l: -l, t: -t, r: -r, b: -b }), angle: cellAngle + pictureAngleOf(node) };
}

/** Returns the rotation of a figure, which is 0 if it has several shapes. */
function angleOfFigure(figure: FigureLayout | undefined): number {
  const [shape, ...others] = figure?.shapes ?? [];
  return others.length ? 0 : ((shape?.node.shape.place.rotation ?? 0) * Math.PI) / 180;
}

/** Returns the clockwise rotation of a flow's text by the cells around it, in radians. */
function angleOfFlow({ rotatedCell: cell }: PlacedFlow): number {
  return cell ? angleOfFlow(cell.flow) + (cell.direction === "up" ? -Math.PI / 2 : Math.PI / 2) : 0;
}
