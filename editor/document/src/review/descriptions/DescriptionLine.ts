import type { RevisionKind } from "../groups/revisionsOn.ts";
import type { SummaryItem } from "./summariseTextItems.ts";

/** A line of a revision's card: what was done, and the text that it was done to. */
export interface DescriptionLine {
  readonly label: string;
  readonly text: readonly SummaryItem[];
  /** Text of the kind "del" is struck through. */
  readonly kind: RevisionKind;
}

/** Returns the text of a line without formatting. */
export function plainTextOf(items: readonly SummaryItem[]): string {
  return items.map(({ text }) => text).join(" ");
}
