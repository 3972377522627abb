import { derived, type PartNode, type WorksheetNode } from "@zorvy/workbook";
import type { InstructionContext } from "../InstructionContext.ts";

/** Ids are given out in blocks of this size, each of which belongs to one drawing of the workbook. */
const BLOCK = 1024;
const PREFIX = "_x0000_s";

const numbersOf = derived((shapes: readonly PartNode<"v:CT_Shape">[]) =>
  shapes
    .flatMap(({ id, spid }) => [id, spid])
    .flatMap((id) => (id?.startsWith(PREFIX) ? [Number(id.slice(PREFIX.length)) || 0] : [])),
);

/** An id for a new shape of a sheet that no shape of the workbook has. The sheet's layout names its block afterwards. */
export function takeShapeId(context: InstructionContext, sheet: number): string {
  const worksheet = context.worksheet(sheet);
  const others = context.model.worksheet.flatMap((other, index) => (other && index !== sheet ? blocksOf(other) : []));
  const last = numbersOf(worksheet.legacyDrawing.vml.shapes).reduce((a, b) => Math.max(a, b), 0);
  const fits = last > 0 && (last + 1) % BLOCK > 0 && !others.includes(blockOf(last));
  const number = fits ? last + 1 : (Math.max(0, ...others, ...blocksOf(worksheet)) + 1) * BLOCK + 1;

  const declared = declaredBlocks(worksheet);
  if (!declared.includes(blockOf(number))) {
    const idmap = { ext: "edit", data: [...declared, blockOf(number)].join(",") };
    const layout = { ...worksheet.legacyDrawing.vml.shapelayout, ext: "edit", idmap };
    context.update(["worksheet", sheet, "legacyDrawing", "vml"], "shapelayout", layout);
  }
  return PREFIX + number;
}

function blocksOf(worksheet: WorksheetNode): number[] {
  return [...new Set([...declaredBlocks(worksheet), ...numbersOf(worksheet.legacyDrawing.vml.shapes).map(blockOf)])];
}

function declaredBlocks({ legacyDrawing }: WorksheetNode): number[] {
  return legacyDrawing.vml.shapelayout?.idmap?.data?.match(/\d+/g)?.map(Number) ?? [];
}

function blockOf(number: number): number {
  return Math.floor(number / BLOCK);
}
