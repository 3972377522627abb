/*
 * Picks numbers for the shapes in the VML drawing of a sheet and keeps the block list in the
 * drawing's layout in step with them. The block of a number is the number divided by 1024, rounded
 * down. A block counts as taken if a layout declares it or a shape has a number in it, so both
 * sources are read before a free one is chosen.
 */
import { memoizeByObject, type PartNode, type WorksheetNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { EditedField } from "../following/EditedField.ts";

/** Shape ids are reserved in blocks of this size. Each block belongs to one drawing of the workbook. */
const BLOCK = 1024;
const PREFIX = "_x0000_s";

/**
 * An id such as "_x0000_s1025" gives 1025. Ids without the prefix are dropped, and a rest that
 * isn't a number becomes 0, so that NaN can't get into the maximum.
 */
const numbersOf = memoizeByObject((shapes: readonly PartNode<"v:CT_Shape">[]) =>
  shapes
    .flatMap(({ id, spid }) => [id, spid])
    .flatMap((id) => (id?.startsWith(PREFIX) ? [Number(id.slice(PREFIX.length)) || 0] : [])),
);

/** Returns an unused id for a new shape of a sheet, and adds its block to the layout of the sheet. */
export function allocateShapeId(context: InstructionContext, sheet: number): string {
  const worksheet = context.worksheet(sheet);
  const others = context.model.worksheet.flatMap((other, index) => (other && index !== sheet ? blocksOf(other) : []));
  const last = numbersOf(worksheet.legacyDrawing.vml.shapes).reduce((a, b) => Math.max(a, b), 0);
  // Counting on from the last number works while the next one stays in the same block and no other
  // sheet uses that block. After 1030 comes 1031, but after 2047 would come 2048, which begins
  // another block, so a free one is taken.
  const fits = last > 0 && (last + 1) % BLOCK > 0 && !others.includes(blockOf(last));
  const number = fits ? last + 1 : firstOfFreeBlock(context);

  const declared = declaredBlocks(worksheet);
  if (!declared.includes(blockOf(number))) declareBlocks(context, sheet, [...declared, blockOf(number)]);
  return PREFIX + number;
}

/** Gives the notes of a copied sheet new shape ids. Controls keep theirs, because the sheet refers to them. */
export function renewNoteShapeIds(context: InstructionContext, sheet: number): void {
  const drawing = new EditedField(context, ["worksheet", sheet, "legacyDrawing", "vml"]);
  const shapes = drawing.each<PartNode<"v:CT_Shape">>("shapes.*").reverse();
  const notes = shapes.filter(({ value }) => value.clientData?.ObjectType === "Note");
  if (!notes.length) return;
  // Shapes other than notes keep their ids, so the declared blocks must stay if there are any.
  const blocks = new Set(notes.length < shapes.length ? declaredBlocks(context.worksheet(sheet)) : []);
  let number = firstOfFreeBlock(context);
  for (const note of notes) {
    // `spid` is cleared because `numbersOf` reads it too, and an old value would keep its block in
    // use.
    note.set({ ...note.value, id: PREFIX + number, spid: undefined });
    blocks.add(blockOf(number));
    // Multiples of 1024 are skipped: 2047 is followed by 2049.
    number += (number + 1) % BLOCK ? 1 : 2;
  }
  declareBlocks(context, sheet, [...blocks]);
}

/**
 * Gaps are not reused. Without any blocks the result is 1025, and with 3 as the highest block it
 * is 4097.
 */
function firstOfFreeBlock({ model }: InstructionContext): number {
  return (
    (Math.max(0, ...model.worksheet.flatMap((worksheet) => (worksheet ? blocksOf(worksheet) : []))) + 1) * BLOCK + 1
  );
}

/**
 * Replaces the whole list, so `blocks` must include those to keep.
 */
function declareBlocks(context: InstructionContext, sheet: number, blocks: readonly number[]): void {
  const { shapelayout } = context.worksheet(sheet).legacyDrawing.vml;
  const layout = { ...shapelayout, ext: "edit", idmap: { ext: "edit", data: blocks.join(",") } };
  context.update(["worksheet", sheet, "legacyDrawing", "vml"], "shapelayout", layout);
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
