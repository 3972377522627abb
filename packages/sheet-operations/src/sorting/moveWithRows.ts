/*
 * Carries row-bound sheet features along when rows are permuted. The map of rows becomes one
 * placing function, which splits ranges by row and joins the pieces again. Comments move cell by
 * cell, while links and rules have their ranges rewritten through that function.
 */
import {
  type CellPath,
  fromSqref,
  intersectRanges,
  limitRangeToGrid,
  mergeRanges,
  type Range,
  subtractRanges,
} from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { rearrangeComments } from "../comments/commentsInRange.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { ruleFields } from "../following/adjustRule.ts";
import { EditedField } from "../following/EditedField.ts";
import { setLinkRanges } from "../following/linkRanges.ts";
import { rangesOfRule, setRuleRanges } from "../following/ruleRanges.ts";
import { linkIndexOf } from "../links/linkIndexOf.ts";

/**
 * Moves the comments, links, conditional formats and drop-down lists of an area with its rows. `moves` maps old to new
 * rows.
 */
export function moveWithRows(
  context: InstructionContext,
  sheet: number,
  area: Range,
  moves: ReadonlyMap<number, number>,
): void {
  const rowAfter = (row: number) => moves.get(row) ?? row;
  const placesOf = (ranges: readonly Range[]) =>
    mergeRanges(ranges.flatMap((range) => placeRange(range, area, rowAfter)));
  rearrangeComments(context, [sheet, ...area], ([, row, col]): CellPath => [sheet, rowAfter(row), col]);
  moveLinks(context, sheet, area, placesOf);
  const worksheet = new EditedField(context, ["worksheet", sheet]);
  for (const form of Object.values(ruleFields)) {
    for (const rule of worksheet.each<{ readonly type?: string }>(form.pattern)) {
      const isValidation = form === ruleFields.validation || form === ruleFields.extendedValidation;
      if (isValidation && rule.value.type !== "list") continue;
      const ranges = mergeRanges(rangesOfRule(rule, form));
      const next = placesOf(ranges);
      // Both sides have been through mergeRanges, so a rule is rewritten for a real change and not
      // for a different split of the same cells.
      if (!isEqual(next, ranges)) setRuleRanges(rule, form, next);
    }
  }
}

/** Returns the new positions of a range's cells. */
function placeRange(range: Range, area: Range, rowAfter: (row: number) => number): Range[] {
  const common = intersectRanges(limitRangeToGrid(range), area);
  // A range over all rows of the area stays whole, since `moves` must permute rows inside it.
  // Otherwise the part outside is kept and each row is placed alone: with rows 1, 2, 3 going to 3,
  // 1, 2, A2:A9 in A1:D3 becomes A4:A9, A1 and A2.
  if (!common || (common[0] === area[0] && common[2] === area[2])) return [range];
  const moved = subtractRanges([range], [area]);
  for (let row = common[0]; row <= common[2]; row++) moved.push([rowAfter(row), common[1], rowAfter(row), common[3]]);
  return moved;
}

function moveLinks(
  context: InstructionContext,
  sheet: number,
  area: Range,
  placesOf: (ranges: readonly Range[]) => Range[],
): void {
  const { hyperlink } = context.worksheet(sheet).hyperlinks;
  // A link whose rows part gets several ranges.
  for (const index of linkIndexOf(context.worksheet(sheet)).search(area))
    setLinkRanges(context, sheet, index, placesOf(fromSqref(hyperlink[index]!.ref)));
}
