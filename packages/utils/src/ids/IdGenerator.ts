const NODE_ID = /^qix:(?:[ht]\/)?[0-9a-z]{14}(?:-end)?$/;
const SALT_RANGE = 36 ** 6;

/**
 * Creates the ids of model nodes: "qix:", 8 characters of the time and 6 random ones, all in base 36. Two ids of the
 * same millisecond may, rarely, be equal, so callers that need a unique id must check it.
 *
 * The sentinels before and after a node's children, and the end marker of an anchor, have ids derived from the id of
 * their node.
 */
export class IdGenerator {
  private time = 0;
  private timestampPart = "";

  next(): string {
    const salt = Math.floor(Math.random() * SALT_RANGE);
    return `qix:${this.getTimestampPart()}${salt.toString(36).padStart(6, "0")}`;
  }

  head(id: string): string {
    return id.replace(/^qix:/, "qix:h/");
  }

  tail(id: string): string {
    return id.replace(/^qix:/, "qix:t/");
  }

  end(id: string): string {
    return `${id}-end`;
  }

  isHead(id: string): boolean {
    return id.startsWith("qix:h/");
  }

  isTail(id: string): boolean {
    return id.startsWith("qix:t/");
  }

  parentOfHeadOrTail(id: string): string {
    return id.replace(/^qix:[ht]\//, "qix:");
  }

  startOfEnd(id: string): string {
    return id.replace(/-end$/, "");
  }

  /** Returns `id` if it has the form of a node id, otherwise `undefined`. */
  ifMatched(id: string): string | undefined {
    return NODE_ID.test(id) ? id : undefined;
  }

  private getTimestampPart(): string {
    const now = Date.now();
    if (now !== this.time) {
      this.time = now;
      this.timestampPart = now.toString(36).slice(0, 8).padEnd(8, "0");
    }
    return this.timestampPart;
  }
}
