import { compareOpIds } from "../events/eventIds.ts";
import type { Sequence } from "../sequences/Sequence.ts";
import type { SequenceItem, SequenceValue } from "../sequences/SequenceItem.ts";

/** The order of entries that were concurrently inserted at the same position. */
export enum TextRank {
  /** Text that replaces characters stays directly after them, before concurrent insertions. */
  Replacement,
  /** Text that another user types after a link or comment stays outside, even if that requires a split. */
  MarkEnd,
  /** Text that another user types at the position of a split goes after it. */
  Cut,
  Letters,
  /**
   * Text that is typed at the end of a text stays there if another user concurrently starts something after it, such as
   * a link.
   */
  OpenCut,
}

/** An item in the sequence of a text. */
export interface TextEntry extends SequenceValue {
  readonly opId: string;
  readonly rank: TextRank;
}

export type TextItem = SequenceItem<TextEntry>;
export type TextSequence = Sequence<TextEntry, TextItem>;

export function compareEntries(a: TextEntry, b: TextEntry): number {
  return a.rank - b.rank || compareOpIds(a.opId, b.opId);
}
