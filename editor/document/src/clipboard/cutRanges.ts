import type { Range } from "@zorvy/zizove";
import { command } from "../editing/command.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { openGap } from "../typing/deleteRange.ts";
import { goOnIn, lookOf } from "../typing/insertion.ts";
import { widenRange } from "./copy/widenRange.ts";

/** Deletes all that a copy of some ranges has. Where they are the selection, a caret is left of that. */
export const cutRanges = command({ actionName: "cut" }, (ranges: readonly Range[]) => {
  const isSelected = editorSelection.ranges === ranges;
  const lookNow = lookOf(ranges[0]!.from.node);
  const gaps = ranges
    .map(widenRange)
    .toReversed()
    .map((range) => openGap(range));
  if (isSelected) goOnIn(gaps.at(-1)!, lookNow());
});
