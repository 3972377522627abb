import { createFromObject, type NodeRecord, type PartNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";

/**
 * The position of a new drawing: the cell under its top left corner, the offset in that cell, and the size in pixels.
 */
export interface DrawingRect {
  readonly colIndex: number;
  readonly colOffset: number;
  readonly rowIndex: number;
  readonly rowOffset: number;
  readonly width: number;
  readonly height: number;
}

/** The content of a picture, or a reference to its asset. */
export type PictureAsset = Required<Pick<PartNode<"a:CT_Blip">, "content" | "contentType" | "contentExtension">>;

type DrawingObject = Pick<NodeRecord<PartNode<"xdr:CT_OneCellAnchor">>, "pic" | "graphicFrame">;

/** Adds a picture to a sheet, and returns the index of its anchor. */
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

/** Deletes a picture, a chart or a shape. */
export function removeDrawing(context: InstructionContext, sheet: number, anchorIndex: number): void {
  context.remove([...anchorsOf(sheet), anchorIndex]);
}

/** Adds an object on top of a sheet's other drawings, and returns the index of its anchor. */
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

/** Returns the highest id of a sheet's objects plus one, including objects in groups. */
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
