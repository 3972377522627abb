import { mapFormulaReferences } from "../references/mapFormulaReferences.ts";
import type { AbsoluteMarkers } from "../syntax/address.ts";
import { closeOpenRanges } from "../tokens/closeOpenRanges.ts";
import { typedReferences } from "./insertRangeReference.ts";

/** A formula and the selected part of its text. */
export interface SelectedFormula {
  readonly text: string;
  readonly start: number;
  readonly end: number;
}

/** The next markers for each combination: `A1` becomes `$A$1`, then `A$1`, then `$A1`. The row's marker comes first. */
const NEXT: Readonly<Record<string, readonly ["$" | "", "$" | ""]>> = {
  "": ["$", "$"],
  $$: ["$", ""],
  "$-": ["", "$"],
  "-$": ["", ""],
};

/**
 * Changes the "$" markers of all references in the selection to the next combination, which is the same for all. If the
 * caret is in one part of a range, only that part changes. Returns `undefined` if there is no reference.
 */
export function toggleAbsolute({ text, start, end }: SelectedFormula): SelectedFormula | undefined {
  const touched = typedReferences(text).filter(
    (reference) => reference.start <= end && reference.end >= start && start > 0,
  );
  // If two references meet at the caret, only the first one changes.
  const chosen = start === end ? touched.slice(0, 1) : touched;
  let form: readonly ["$" | "", "$" | ""] | undefined;
  let [result, copied] = ["", 0];
  let selected: Pick<SelectedFormula, "start" | "end"> | undefined;
  for (const { start: from, bodyStart, end: to } of chosen) {
    const body = closeOpenRanges(text.slice(bodyStart + 1, to));
    const colon = body.indexOf(":");
    const at = [start, end].map((place) => place - bodyStart - 1);
    const isOneSide = colon >= 0 && chosen.length === 1 && (at[1]! <= colon || at[0]! > colon);
    const sides = !isOneSide ? [0, 1] : at[1]! <= colon ? [0] : [1];
    const changed = mapFormulaReferences(body, (reference) => {
      if (reference.kind !== "range") return reference;
      const [row, column] = [reference.absMap[sides[0]! * 2]!, reference.absMap[sides[0]! * 2 + 1]!];
      form ??= NEXT[row === column ? row + column : `${row || "-"}${column || "-"}`]!;
      const absMap = reference.absMap.map((marker, index) =>
        sides.includes(index >> 1) ? form![index % 2]! : marker,
      ) as unknown as AbsoluteMarkers;
      return { ...reference, absMap };
    });
    result += text.slice(copied, bodyStart + 1);
    const newColon = result.length + changed.indexOf(":");
    result += changed;
    copied = to;
    selected = { start: selected?.start ?? from, end: result.length };
    if (isOneSide && sides[0] === 0) selected = { start: from, end: newColon };
    if (isOneSide && sides[0] === 1) selected = { start: newColon + 1, end: result.length };
  }
  return selected && { text: result + text.slice(copied), ...selected };
}
