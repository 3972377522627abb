/*
 * Turns a choice of properties per row or column into few instructions, by holding one span open
 * until the next line's properties differ.
 */
import { type AttributeChanges, SheetOp } from "@zorvy/instructions";
import type { Span } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import type { InstructionContext } from "../context/InstructionContext.ts";

/**
 * Sets the properties that `propsOf` returns for each row or column. Neighbours with equal properties share an
 * instruction.
 */
export function updateLineProperties(
  context: InstructionContext,
  t: typeof SheetOp.UpdateColumns | typeof SheetOp.UpdateRows,
  sheet: number,
  [first, last]: Span,
  propsOf: (line: number) => AttributeChanges | undefined,
): void {
  let start = first;
  let props: AttributeChanges | undefined;
  for (let line = first; line <= last + 1; line++) {
    const next = line > last ? undefined : propsOf(line);
    if (isEqual(next, props)) continue;
    if (props)
      context.add({
        t,
        path: t === SheetOp.UpdateColumns ? [sheet, -1, start, -1, line - 1] : [sheet, start, -1, line - 1, -1],
        props,
      });
    [start, props] = [line, next];
  }
}
