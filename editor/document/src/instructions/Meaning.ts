import type { NodeRef } from "./Instruction.ts";

export type Verdict = "accept" | "reject";

/** What instructions are for, where several users edit a document. Only `merging` makes notes of it. */
export type Meaning =
  /**
   * The rest of the event accepts or rejects tracked changes. When one user accepts an insertion and another one rejects it at the same time, it
   * stays.
   */
  | { readonly verdict: Verdict }
  /** The rest of the event, up to the next note of this kind, brings a field up to date. */
  | { readonly updated: NodeRef }
  /** What the next instruction inserts, or the end that it makes, is a part of what a field shows: nobody's words, which go with the field. */
  | { readonly resultOf: NodeRef }
  /** What the event deletes was cut out, and may stand elsewhere as a copy. */
  | { readonly cut: true }
  /** A paragraph had been cut out, and is back from that just to go elsewhere. */
  | { readonly pasted: NodeRef }
  /** A thread of comments goes on as another one, as the text that it is about was cut out and put elsewhere. */
  | { readonly thread: NodeRef; readonly goesOnAs: NodeRef }
  /** Several users have typed these words in the place of the same ones at the same time. The event leaves them there once. */
  | { readonly common: NodeRef; readonly offset: number; readonly length: number }
  /** When two users replace the same words at the same time, both texts stay. The event parts these ones by a space from the others. */
  | { readonly spaced: NodeRef; readonly offset: number; readonly length: number }
  /**
   * One user has made a paragraph by splitting another one, and a second user has written into it. So it stays apart, also when the first user undoes
   * the split. Where it stands beside another new one, `from`, that holds as long as there are words in that.
   */
  | { readonly parted: NodeRef; readonly written: NodeRef; readonly from?: NodeRef };
