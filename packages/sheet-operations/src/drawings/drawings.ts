import { createFromObject, type NodeRecord, type PartNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";

/**
 * Where a chart or a picture lies: the cell of its top left corner, and in pixels that corner's place in the cell and
 * its size.
 */
export interface DrawingRect {
  readonly colIndex: number;
  readonly colOffset: number;
  readonly rowIndex: number;
  readonly rowOffset: number;
  readonly width: number;
  readonly height: number;
}

/** The bytes of a picture, or where they are kept. */
export type PictureAsset = Required<Pick<PartNode<"a:CT_Blip">, "content" | "contentType" | "contentExtension">>;

type DrawingObject = Pick<NodeRecord<PartNode<"xdr:CT_OneCellAnchor">>, "pic" | "graphicFrame">;

/** Lays a picture over a sheet, and returns its index among the sheet's anchors. */
export function insertPicture(
  context: InstructionContext,
  sheet: number,
  asset: PictureAsset,
  rect: DrawingRect,
  name?: string,
): number {
  const id = nextDrawingId(context, sheet);
  const pic = {
    nvPicPr: { cNvPr: { id, name: name || `Picture ${id}` }, cNvPicPr: { picLocks: { noChangeAspect: true } } },
    blipFill: { blip: asset, stretch: { fillRect: {} } },
    spPr: { prstGeom: { prst: "rect", avLst: {} } },
  };
  return addDrawing(context, sheet, rect, { pic });
}

/** Removes a picture, a chart or a shape. */
export function removeDrawing(context: InstructionContext, sheet: number, anchorIndex: number): void {
  context.remove([...anchorsOf(sheet), anchorIndex]);
}

/** Lays an object over all others of a sheet, and returns the index of its anchor. */
export function addDrawing(
  context: InstructionContext,
  sheet: number,
  rect: DrawingRect,
  object: DrawingObject,
): number {
  const anchor = createFromObject("xdr:CT_OneCellAnchor", {
    from: {
      col: { v_: rect.colIndex },
      colOff: { v_: rect.colOffset },
      row: { v_: rect.rowIndex },
      rowOff: { v_: rect.rowOffset },
    },
    ext: { cx: rect.width, cy: rect.height },
    ...object,
    clientData: {},
  });
  return context.append(anchorsOf(sheet), { t_: "xdr_oneCellAnchor", ...anchor });
}

/** One more than the highest id of a sheet's objects, those in groups too. */
export function nextDrawingId(context: InstructionContext, sheet: number): number {
  const highestIn = (value: any): number => {
    if (typeof value !== "object" || !value) return 0;
    const inner = Object.entries(value).map(([name, held]) => (name === "graphic" ? 0 : highestIn(held)));
    return inner.reduce((a, b) => Math.max(a, b), value.cNvPr?.id ?? 0);
  };
  return highestIn(context.worksheet(sheet).drawing.wsDr) + 1;
}

function anchorsOf(sheet: number) {
  return ["worksheet", sheet, "drawing", "wsDr", "anchors"];
}
