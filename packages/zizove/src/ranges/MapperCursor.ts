import { ModelTreeNode } from "../common/ModelTreeNode.ts";

/**
 * The affinity of a cursor: which side of a line or page break it belongs to. Both sides are the same position in the
 * text.
 */
export const CursorDirection = { LEFT: -1, NO: 0, RIGHT: 1 } as const;
export type CursorDirection = (typeof CursorDirection)[keyof typeof CursorDirection];

const SPACE = /[\t\n ]/;
const ASCII_SIGN = /[!-/:-@[-`{-~]/;

/** The data of a cursor. */
export interface CursorLike {
  readonly node: ModelTreeNode;
  readonly index: number;
  readonly direction?: CursorDirection;
}

/** A position in the document: a node, and the number of characters in it before the position. Immutable. */
export class MapperCursor implements CursorLike {
  readonly node: ModelTreeNode;
  readonly index: number;
  readonly direction: CursorDirection;

  constructor(cursor: CursorLike);
  constructor(node: ModelTreeNode, index?: number, direction?: CursorDirection);
  constructor(from: CursorLike | ModelTreeNode, index = 0, direction: CursorDirection = CursorDirection.NO) {
    const isNode = from instanceof ModelTreeNode;
    this.node = isNode ? from : from.node;
    this.index = isNode ? index : from.index;
    this.direction = isNode ? direction : (from.direction ?? CursorDirection.NO);
  }

  isEqual(other: CursorLike): boolean {
    return this.node === other.node && this.index === other.index;
  }

  /** Like `isEqual`, but also compares the direction. */
  isEqualStrict(other: CursorLike): boolean {
    return this.isEqual(other) && this.direction === (other.direction ?? CursorDirection.NO);
  }

  /**
   * The character after the cursor, or `undefined` at the end of a text node and in all other nodes. The getters below
   * are `undefined` there, too.
   */
  get char(): string | undefined {
    const { value } = this.node as { value?: unknown };
    return typeof value === "string" ? value[this.index] : undefined;
  }
  get isSpace(): boolean | undefined {
    return this.#isLike(SPACE);
  }
  get isSpecialCharacter(): boolean | undefined {
    return this.#isLike(ASCII_SIGN);
  }
  get isNonBreakingSpace(): boolean | undefined {
    return this.#isLike(/\u00a0/);
  }
  get isNoBreakHyphen(): boolean | undefined {
    return this.#isLike(/\u2011/);
  }
  get isSoftHyphen(): boolean | undefined {
    return this.#isLike(/\u00ad/);
  }

  #isLike(pattern: RegExp): boolean | undefined {
    return this.char === undefined ? undefined : pattern.test(this.char);
  }

  /** Returns the start of the next node in the line. */
  static siblingForwardNode({ node, direction }: CursorLike): MapperCursor | undefined {
    return startOf(node.effectiveInlineNextSibling, direction);
  }
  /** Returns the start of the previous node in the line. */
  static siblingBackwardNode({ node, direction }: CursorLike): MapperCursor | undefined {
    return startOf(node.effectiveInlinePrevSibling, direction);
  }
}

function startOf(node: ModelTreeNode | undefined, direction?: CursorDirection): MapperCursor | undefined {
  return node && !node.isSentinel ? new MapperCursor(node, 0, direction) : undefined;
}
