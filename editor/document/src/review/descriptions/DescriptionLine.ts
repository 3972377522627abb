import type { RevisionKind } from "../groups/revisionsOn.ts";
import type { SummaryItem } from "./summariseTextItems.ts";

/** One line of a change's card: what was done, and to what. */
export interface DescriptionLine {
  readonly label: string;
  readonly text: readonly SummaryItem[];
  /** What is shown of the kind "del" is struck through. */
  readonly kind: RevisionKind;
}

/** The text of a line without its looks. */
export function plainTextOf(items: readonly SummaryItem[]): string {
  return items.map(({ text }) => text).join(" ");
}
