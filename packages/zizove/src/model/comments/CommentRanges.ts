import { AtomMap, logger } from "@zorvy/signals";
import type { CommentRange } from "./CommentRange.ts";

/** The ranges of a document that comments refer to. */
export class CommentRanges implements Iterable<CommentRange> {
  readonly #ranges = new AtomMap<string, CommentRange>();

  get(commentId: string): CommentRange | undefined {
    return this.#ranges.get(commentId);
  }

  /** Adds a range. Only the first range of each comment is kept. */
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
