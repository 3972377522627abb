import {
  intersectRanges,
  otherAxis,
  type Range,
  rangeOf,
  spanOf,
  subtractRanges,
  tearsRange,
  toSqref,
  withSpan,
} from "@zorvy/ranges";
import { cloneFrom, type PartNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import type { ChangeOfCells } from "./Change.ts";
import type { EditedField } from "./EditedField.ts";
import { followRange } from "./followRanges.ts";

/** Puts a link on other cells. It lies on one range, so it becomes several for more, and none for none. */
export function setLinkRanges(
  context: InstructionContext,
  sheet: number,
  index: number,
  ranges: readonly Range[],
): void {
  const list = ["worksheet", sheet, "hyperlinks", "hyperlink"];
  const link = context.worksheet(sheet).hyperlinks.hyperlink[index]!;
  const [first, ...others] = toSqref(ranges);
  // Without an id, a copy gets a relationship of its own.
  const { id, ...copy } = cloneFrom(link);
  if (!first) context.remove([...list, index]);
  else if (first !== link.ref) context.update([...list, index], "ref", first);
  for (const ref of others) context.append(list, { ...copy, ref });
}

/** A link goes with its cells. Where only some of them move it is parted, or it would lie on what takes their place. */
export function followLinkRange(link: EditedField<PartNode<"s:CT_Hyperlink">>, change: ChangeOfCells): void {
  const path = link.at("ref").range;
  const { place, shift } = change.cells;
  if (!path || !shift || !tearsRange(path, shift)) {
    followRange("ref")(link, change);
    return;
  }
  const across = otherAxis(shift.md);
  const range = rangeOf(path);
  const moving = intersectRanges(range, rangeOf(withSpan(path, across, spanOf(shift.path, across))))!;
  const next = place([link.sheet, ...moving]);
  const ranges = [...(next ? [rangeOf(next)] : []), ...subtractRanges([range], [moving])];
  setLinkRanges(link.context, link.sheet, link.path.at(-1) as number, ranges);
}
