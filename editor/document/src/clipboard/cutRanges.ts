import type { Range } from "@zorvy/zizove";
import { command } from "../editing/command.ts";
import { deleteRange } from "../typing/deleteRange.ts";
import { widenRange } from "./copy/widenRange.ts";

/** Deletes all that a copy of some ranges has. */
export const cutRanges = command({ actionName: "cut" }, (ranges: readonly Range[]) => {
  return ranges.map(widenRange).toReversed().map(deleteRange).at(-1)!;
});
