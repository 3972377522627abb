import type { RangePath } from "@zorvy/ranges";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { type ColorNode, cellFormatOf, findOrAddCellXf } from "../styles/cellFormat.ts";
import { findOrAdd } from "../styles/findOrAdd.ts";
import { updateStyles } from "../styles/updateStyles.ts";

/** The system's window colour, which other programs store as the background of a solid fill. */
const SYSTEM_COLOR = { indexed: 64 };

/** Fills cells with a colour, or removes their fill if `color` is `undefined`. */
export function setFill(context: InstructionContext, paths: readonly RangePath[], color: ColorNode | undefined): void {
  updateStyles(context, paths, (style) => styleWithFill(context, style, color));
}

/** Returns the style with another fill. */
export function styleWithFill(context: InstructionContext, style: number, color: ColorNode | undefined): number {
  const patternFill = color ? { patternType: "solid", fgColor: color, bgColor: SYSTEM_COLOR } : { patternType: "none" };
  const { fillId } = cellFormatOf(context.model.styleSheet, style);
  return findOrAddCellXf(context, style, { fill: findOrAdd(context, "fill", { patternFill }, fillId) });
}
