import { AtomMap, logger } from "@zorvy/signals";
import type { CommentRange } from "./CommentRange.ts";

/** Finds the stretches of a document's text that comments are about. */
export class CommentRanges implements Iterable<CommentRange> {
  readonly #ranges = new AtomMap<string, CommentRange>();

  get(commentId: string): CommentRange | undefined {
    return this.#ranges.get(commentId);
  }

  /** A comment has one range: the first that came. */
  add(range: CommentRange): void {
    const { commentId } = range;
    if (commentId === undefined) return;
    const known = this.#ranges.get(commentId);
    if (!known) this.#ranges.set(commentId, range);
    else if (known !== range)
      logger.error(`[CommentRanges] commentId ${commentId} is already bound to a range`, "model");
  }

  delete(range: CommentRange): void {
    if (range.commentId !== undefined && this.#ranges.get(range.commentId) === range) {
      this.#ranges.delete(range.commentId);
    }
  }

  [Symbol.iterator](): Iterator<CommentRange> {
    return this.#ranges.values();
  }
}
