import { unitRatios } from "@zorvy/utils";
import type { PartNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";

interface Marker {
  readonly col: number;
  readonly colOff: number;
  readonly row: number;
  readonly rowOff: number;
}

/** The new position of a drawing, in all forms that anchors use. Lengths are pixels. */
export interface DrawingPlacement {
  /** The top left corner before the rotation. */
  readonly from: Marker;
  /** The cells that the drawing covers. */
  readonly cells: { readonly from: Marker; readonly to: Marker };
  /** The distance from the first cell. */
  readonly offset: { readonly x: number; readonly y: number };
  readonly width: number;
  readonly height: number;
  /** Clockwise, in degrees. */
  readonly angle: number;
}

/** Moves, resizes and rotates a drawing. A mirrored picture stays mirrored. */
export function placeDrawing(
  context: InstructionContext,
  sheet: number,
  anchorIndex: number,
  { from, cells, offset, width, height, angle }: DrawingPlacement,
): void {
  const path = ["worksheet", sheet, "drawing", "wsDr", "anchors", anchorIndex];
  const anchor = context.worksheet(sheet).drawing.wsDr.anchors[anchorIndex];
  if (!anchor) return;
  const size = { cx: width, cy: height };
  if (anchor.t_ === "xdr_twoCellAnchor") {
    context.update(path, "from", toNode(cells.from));
    context.update(path, "to", toNode(cells.to));
  } else {
    if (anchor.t_ === "xdr_absoluteAnchor") context.update(path, "pos", offset);
    else context.update(path, "from", toNode(from));
    context.update(path, "ext", size);
  }
  if (!anchor.pic) return;
  const { flipH, flipV } = anchor.pic.spPr?.xfrm ?? {};
  const rot = angle ? { rot: Math.round(angle * unitRatios.angleUnitsPerDegree) } : {};
  const mirrored = { ...(flipH && { flipH }), ...(flipV && { flipV }) };
  context.update([...path, "pic", "spPr"], "xfrm", { ...rot, ...mirrored, off: offset, ext: size });
}

function toNode({ col, colOff, row, rowOff }: Marker): PartNode<"xdr:CT_Marker"> {
  return { col: { v_: col }, colOff: { v_: colOff }, row: { v_: row }, rowOff: { v_: rowOff } };
}
