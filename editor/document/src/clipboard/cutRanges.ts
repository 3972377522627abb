import type { Range } from "@zorvy/zizove";
import { command } from "../editing/command.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { deleteRange } from "../typing/deleteRange.ts";
import { widenRange } from "./copy/widenRange.ts";

/** Deletes all that a copy of some ranges has. Where they are the selection, a caret is left of that. */
export const cutRanges = command({ actionName: "cut" }, (ranges: readonly Range[]) => {
  const isSelected = editorSelection.ranges === ranges;
  const places = ranges.map(widenRange).toReversed().map(deleteRange);
  if (isSelected) editorSelection.setCaret(places.at(-1)!);
});
