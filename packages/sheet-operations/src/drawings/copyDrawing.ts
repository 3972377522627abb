import { type AnchorNode, cloneFromPart, type PartNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { nextDrawingId } from "./drawings.ts";
import { type DrawingPlacement, placeDrawing } from "./placeDrawing.ts";

/** A copied chart or picture, and the drawing part that contained it. */
export interface CopiedAnchor {
  readonly anchor: AnchorNode;
  readonly wsDr: PartNode<"xdr:CT_Drawing">;
}

/** Adds a copy of a chart or a picture on top of a sheet's other drawings, and returns the index of its anchor. */
export function copyDrawing(
  context: InstructionContext,
  { anchor, wsDr }: CopiedAnchor,
  sheet: number,
  placement: DrawingPlacement,
): number {
  const { pic, graphicFrame, ...copy } = cloneFromPart(wsDr.part_, "xdr:CT_Drawing", { anchors: [anchor] }).anchors[0]!;
  const id = nextDrawingId(context, sheet);
  const renumber = <Holder extends object>(holder: Holder & { readonly cNvPr?: object }) => ({
    ...holder,
    cNvPr: { ...holder.cNvPr, id },
  });
  const index = context.append(["worksheet", sheet, "drawing", "wsDr", "anchors"], {
    ...copy,
    ...(pic && { pic: { ...pic, nvPicPr: renumber(pic.nvPicPr ?? {}) } }),
    ...(graphicFrame && {
      graphicFrame: { ...graphicFrame, nvGraphicFramePr: renumber(graphicFrame.nvGraphicFramePr ?? {}) },
    }),
  });
  placeDrawing(context, sheet, index, placement);
  return index;
}
