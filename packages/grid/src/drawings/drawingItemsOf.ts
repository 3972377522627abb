import type { Box, Point } from "@zorvy/graphics";
import { unitRatios } from "@zorvy/utils";
import type { AnchorNode, PartNode, WorksheetNode } from "@zorvy/workbook";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";
import type { RotatedRect } from "./RotatedRect.ts";

/** A chart or a picture over the cells. */
export interface DrawingItem {
  readonly type: "chart" | "picture";
  /** The index among all anchors of the sheet. Later drawings cover earlier ones. */
  readonly anchorIndex: number;
  /** In pixels at zoom 1 from the corner of the sheet, including headers. */
  readonly position: RotatedRect;
  /** Whether the aspect ratio is locked. */
  readonly keepsAspect: boolean;
  /** The cell under the top left corner. */
  readonly from: { readonly row: number; readonly col: number };
}

/** Returns the charts and pictures of a sheet in drawing order. */
export function drawingItemsOf(worksheet: WorksheetNode | undefined, geometry: SheetGeometry): DrawingItem[] {
  const anchors = worksheet?.drawing.wsDr.anchors ?? [];
  return anchors.flatMap((anchor, anchorIndex) => {
    const type = anchor.pic ? "picture" : anchor.graphicFrame?.graphic?.graphicData?.chartSpace ? "chart" : undefined;
    if (!type) return [];
    const position = positionOf(anchor, geometry);
    const keepsAspect =
      anchor.pic?.nvPicPr?.cNvPicPr?.picLocks?.noChangeAspect ??
      anchor.graphicFrame?.nvGraphicFramePr?.cNvGraphicFramePr?.graphicFrameLocks?.noChangeAspect ??
      false;
    return [{ type, anchorIndex, position, keepsAspect, from: cornerCellOf(position, geometry) }];
  });
}

/** Returns the cell under the top left corner of a drawing. */
export function cornerCellOf({ x, y }: Point, { cs, rs }: SheetGeometry): DrawingItem["from"] {
  return { row: Math.max(rs.indexAt(y), 0), col: Math.max(cs.indexAt(x), 0) };
}

/** The anchor takes precedence over the picture's own transformation, which keeps its old values when cells move. */
function positionOf(anchor: AnchorNode, geometry: SheetGeometry): RotatedRect {
  const angle = (anchor.pic?.spPr?.xfrm?.rot ?? 0) / unitRatios.angleUnitsPerDegree;
  const box = boxOf(anchor, geometry);
  // For a picture that is rotated by about 90°, the anchor describes the cells that it covers after the rotation.
  if (anchor.t_ !== "xdr_twoCellAnchor" || !isRotatedSideways(angle)) return { ...box, angle };
  const { x, y, width, height } = box;
  return { x: x + (width - height) / 2, y: y + (height - width) / 2, width: height, height: width, angle };
}

/** Whether a rotation is closer to 90° or 270° than to 0° or 180°. */
export function isRotatedSideways(angle: number): boolean {
  return Math.abs((((angle % 180) + 180) % 180) - 90) < 45;
}

/** Returns the point of an anchor's corner. A cell may have become smaller than the offset in it. */
export function markerPosition(
  [column, left, line, top]: readonly [column: number, left: number, line: number, top: number],
  { cs, rs }: SheetGeometry,
): Point {
  const [col, row] = [Math.max(column, 0), Math.max(line, 0)];
  return { x: cs.at(col) + Math.min(left, cs.sizeOf(col)), y: rs.at(row) + Math.min(top, rs.sizeOf(row)) };
}

function boxOf(anchor: AnchorNode, geometry: SheetGeometry): Box {
  const { cs, rs } = geometry;
  const placeOf = ({ col, colOff, row, rowOff }: PartNode<"xdr:CT_Marker"> = {}) =>
    markerPosition([col?.v_ ?? 0, colOff?.v_ ?? 0, row?.v_ ?? 0, rowOff?.v_ ?? 0], geometry);
  if (anchor.t_ === "xdr_absoluteAnchor") {
    const { pos, ext } = anchor;
    return { x: cs.at(0) + (pos?.x ?? 0), y: rs.at(0) + (pos?.y ?? 0), width: ext?.cx ?? 0, height: ext?.cy ?? 0 };
  }
  const start = placeOf(anchor.from);
  if (anchor.t_ === "xdr_oneCellAnchor") {
    return { ...start, width: anchor.ext?.cx ?? 0, height: anchor.ext?.cy ?? 0 };
  }
  const end = placeOf(anchor.to);
  return { ...start, width: Math.max(end.x - start.x, 0), height: Math.max(end.y - start.y, 0) };
}
