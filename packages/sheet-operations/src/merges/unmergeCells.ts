import { type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import { type MergedRange, mergeIndexOf } from "../areas/mergeIndexOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { styleWithAlignment } from "../formats/setAlignment.ts";
import { cellFormatOf, findOrAddCellXf, styleAt } from "../styles/cellFormat.ts";
import { restyleRange } from "../styles/updateStyles.ts";

/**
 * Unmerges the merged ranges that intersect the given ones. All cells get the style of the first cell without its
 * horizontal alignment, and keep their own borders.
 */
export function unmergeCells(context: InstructionContext, paths: readonly RangePath[]): void {
  for (const path of paths) {
    const [sheet] = path;
    for (const { range } of removeMerges(context, path)) {
      const root = styleWithAlignment(context, styleAt(context.worksheet(sheet), range[0], range[1]), {
        horizontal: false,
      });
      const spread = (style: number) =>
        findOrAddCellXf(context, root, { border: cellFormatOf(context.model.styleSheet, style).borderId });
      restyleRange(context, [sheet, ...range], spread, [[range[0], range[2]]]);
    }
  }
}

/** Removes the merged ranges that intersect a range and match `isMeant`, and returns them. */
export function removeMerges(
  context: InstructionContext,
  path: RangePath,
  isMeant: (range: Range) => unknown = () => true,
): MergedRange[] {
  const merges = mergeIndexOf(context.worksheet(path[0]))
    .search(rangeOf(path))
    .filter(({ range }) => isMeant(range));
  for (const { index } of merges.toReversed()) context.remove(["worksheet", path[0], "mergeCells", "mergeCell", index]);
  return merges;
}
