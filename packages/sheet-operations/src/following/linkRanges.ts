import {
  intersectRanges,
  otherAxis,
  type Range,
  rangeOf,
  spanOf,
  splitsRange,
  subtractRanges,
  toSqref,
  withSpan,
} from "@zorvy/ranges";
import { cloneFrom, type PartNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { adjustRange } from "./adjustRanges.ts";
import type { EditedField } from "./EditedField.ts";
import type { CellMovementChange } from "./ReferenceChange.ts";

/**
 * Changes the cells of a link. A link has a single range, so it is copied for each additional one, and removed if there
 * is none.
 */
export function setLinkRanges(
  context: InstructionContext,
  sheet: number,
  index: number,
  ranges: readonly Range[],
): void {
  const list = ["worksheet", sheet, "hyperlinks", "hyperlink"];
  const link = context.worksheet(sheet).hyperlinks.hyperlink[index]!;
  const [first, ...others] = toSqref(ranges);
  // Copies have no relationship id, so that they get their own.
  const { id, ...copy } = cloneFrom(link);
  if (!first) context.remove([...list, index]);
  else if (first !== link.ref) context.update([...list, index], "ref", first);
  for (const ref of others) context.append(list, { ...copy, ref });
}

/** Moves a link with its cells. If only some of them move, the link is split. */
export function adjustLinkRange(link: EditedField<PartNode<"s:CT_Hyperlink">>, change: CellMovementChange): void {
  const path = link.at("ref").range;
  const { place, shift } = change.cells;
  if (!path || !shift || !splitsRange(path, shift)) {
    adjustRange("ref")(link, change);
    return;
  }
  const across = otherAxis(shift.md);
  const range = rangeOf(path);
  const moving = intersectRanges(range, rangeOf(withSpan(path, across, spanOf(shift.path, across))))!;
  const next = place([link.sheet, ...moving]);
  const ranges = [...(next ? [rangeOf(next)] : []), ...subtractRanges([range], [moving])];
  setLinkRanges(link.context, link.sheet, link.path.at(-1) as number, ranges);
}
