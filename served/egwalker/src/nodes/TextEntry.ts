import { compareOpIds } from "../events/eventIds.ts";
import type { Sequence } from "../sequences/Sequence.ts";
import type { SequenceItem, SequenceValue } from "../sequences/SequenceItem.ts";

/** Entries that were put into one place at the same time come in this order. */
export enum TextRank {
  /** What takes the place of letters stays right behind them, in front of all that someone else puts there. */
  Replacement,
  /** What someone else puts behind a link or a comment stays outside, also where that needs a cut of its own. */
  MarkEnd,
  /** What is typed where someone else cuts the text belongs behind the cut. */
  Cut,
  Letters,
  /** What is typed at the end stays there when someone else begins something new behind it, such as a link. */
  OpenCut,
}

/** What stands in the sequence of a text. */
export interface TextEntry extends SequenceValue {
  readonly opId: string;
  readonly rank: TextRank;
}

export type TextItem = SequenceItem<TextEntry>;
export type TextSequence = Sequence<TextEntry, TextItem>;

export function compareEntries(a: TextEntry, b: TextEntry): number {
  return a.rank - b.rank || compareOpIds(a.opId, b.opId);
}
