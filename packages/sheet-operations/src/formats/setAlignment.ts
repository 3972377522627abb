import type { RangePath } from "@zorvy/ranges";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { type AlignmentNode, cellFormatOf, findOrAddCellXf } from "../styles/cellFormat.ts";
import { updateStyles } from "../styles/updateStyles.ts";
import { copyWithFields } from "./copyWithFields.ts";

/** The changes of an alignment. `false` removes a property. */
export type AlignmentChange = {
  readonly [Field in Exclude<keyof AlignmentNode, `${string}_` | "_id" | "Ignorable">]?: AlignmentNode[Field] | false;
};

/** Changes the alignment of cells. */
export function setAlignment(context: InstructionContext, paths: readonly RangePath[], change: AlignmentChange): void {
  updateStyles(context, paths, (style) => styleWithAlignment(context, style, change));
}

/** Returns the style with a changed alignment. */
export function styleWithAlignment(context: InstructionContext, style: number, change: AlignmentChange): number {
  const { alignment } = cellFormatOf(context.model.styleSheet, style);
  return findOrAddCellXf(context, style, { alignment: alignmentWith(alignment, change) });
}

/** Wrapping and clipping exclude each other, and centred text has no indent. */
function alignmentWith(alignment: AlignmentNode, change: AlignmentChange): AlignmentNode {
  const excluded = {
    ...("wrapText" in change && { clipText: false }),
    ...("clipText" in change && { wrapText: false }),
    ...(change.horizontal === "center" && { indent: false }),
  };
  return copyWithFields(alignment, { ...excluded, ...change });
}
