/*
 * Draws random arguments for copying, cutting, drag filling, moving lines and pasting. Each entry
 * rolls its paths against the model as it stands when the operation runs and returns what the
 * operation returns, so an error reaches the caller. RandomOperation is imported only as a type,
 * so randomOperations.ts can import this module without a cycle at run time.
 */
import type { RangePath } from "@zorvy/ranges";
import { buildClipboardRange } from "../clipboard/buildClipboardRange.ts";
import { moveLines } from "../clipboard/moveLines.ts";
import { type PastedCell, pasteCells } from "../clipboard/pasteCells.ts";
import { pasteSpecial } from "../clipboard/pasteSpecial.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import type { RandomOperation } from "./randomOperations.ts";
import type { SheetDice } from "./SheetDice.ts";

const cells: readonly PastedCell[] = [
  { value: 0.25, formatCode: "0%" },
  { value: "007", format: { font: { b: true }, fill: { rgb: "FFFFFF00" } } },
  { value: true },
  { value: { formula: "=A1+1" } },
  { value: "Итого" },
  { value: "", format: { borders: { top: { style: "thin" } }, alignment: { horizontal: "center" } } },
];

/**
 * Returns a random range and a random target for it. The target is mostly on the same sheet, and for whole rows or
 * columns it also has whole rows or columns.
 */
function sourceAndTarget({ model }: InstructionContext, dice: SheetDice): [RangePath, RangePath] {
  const source = dice.range(model);
  const target = dice.block(model, dice.oneIn(3) ? undefined : source[0]);
  // A -1 in the source marks whole rows or columns and is copied to the same place in the target:
  // source [0, -1, 2, -1, 4] and block [0, 3, 1, 6, 5] give [0, -1, 1, -1, 5].
  return [source, target.map((line, at) => (source[at]! < 0 ? -1 : line)) as unknown as RangePath];
}

export const randomClipboardOperations: Readonly<Record<string, RandomOperation>> = {
  copy: (context, dice) => buildClipboardRange(context, ...sourceAndTarget(context, dice)),
  cut: (context, dice) => buildClipboardRange(context, ...sourceAndTarget(context, dice), { cut: true }),
  fill(context, dice) {
    const source = dice.block(context.model);
    const side = 1 + dice.below(4);
    // Moves one edge outwards by 0 to 8 and keeps the other three, so the target still contains
    // the source. Top and left (1, 2) decrease but stop at 0, bottom and right (3, 4) increase: a
    // top of 5 less 7 gives 0.
    const target = source.with(side, Math.max(source[side]! + (side > 2 ? 1 : -1) * dice.below(9), 0));
    return buildClipboardRange(context, source, target as unknown as RangePath, { drag: true });
  },
  moveLines(context, dice) {
    const [sheet, top, left, bottom, right] = dice.block(context.model);
    const [, row, col] = dice.cell(context.model, sheet);
    return dice.oneIn(2)
      ? moveLines(context, [sheet, top, -1, bottom, -1], row)
      : moveLines(context, [sheet, -1, left, -1, right], col);
  },
  pasteCells(context, dice) {
    const some = <Item>(make: () => Item) => Array.from({ length: 1 + dice.below(3) }, make);
    // Each row rolls its own length of one to three cells, so the rows may be uneven.
    const rows = some(() => some(() => dice.pick(cells)));
    return pasteCells(context, dice.block(context.model), {
      rows,
      merges: dice.oneIn(3) ? [[0, 0, rows.length - 1, 0]] : [],
    });
  },
  pasteSpecial: (context, dice) =>
    pasteSpecial(context, ...sourceAndTarget(context, dice), dice.pick(["values", "formulas", "styles"])),
};
