import { ModelTreeNode } from "../common/ModelTreeNode.ts";
import { isTextNodeBase } from "../model/inline/TextNodeBase.ts";

/** On which side of a boundary a cursor leans: where lines or pages part, both sides are one place in the text. */
export const CursorDirection = { LEFT: -1, NO: 0, RIGHT: 1 } as const;
export type CursorDirection = (typeof CursorDirection)[keyof typeof CursorDirection];

/** What a cursor can be made of. */
export interface CursorLike {
  readonly node: ModelTreeNode;
  readonly index: number;
  readonly direction?: CursorDirection;
}

const SPACE = /[\t\n ]/;
const PUNCTUATION = /[!-/:-@[-`{-~]/;

/** A place in the document: a node, and how many characters of it lie before the place. Cursors are values. */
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
  /** Also leans to the same side. */
  isEqualStrict(other: CursorLike): boolean {
    return this.isEqual(other) && this.direction === (other.direction ?? CursorDirection.NO);
  }

  /** The character behind the cursor, in a text. */
  get char(): string | undefined {
    return isTextNodeBase(this.node) ? this.node.value[this.index] : undefined;
  }
  get isSpace(): boolean | undefined {
    return this.#test((char) => SPACE.test(char));
  }
  /** Punctuation and other signs of ASCII. */
  get isSpecialCharacter(): boolean | undefined {
    return this.#test((char) => PUNCTUATION.test(char));
  }
  get isNonBreakingSpace(): boolean | undefined {
    return this.#test((char) => char === "\u00A0");
  }
  get isNoBreakHyphen(): boolean | undefined {
    return this.#test((char) => char === "\u2011");
  }
  get isSoftHyphen(): boolean | undefined {
    return this.#test((char) => char === "\u00AD");
  }
  #test(check: (char: string) => boolean): boolean | undefined {
    const { char } = this;
    return char === undefined ? undefined : check(char);
  }

  /** The same place, leaning to a side. */
  static withDirection<T extends typeof MapperCursor>(
    this: T,
    cursor: CursorLike,
    direction: CursorDirection,
  ): InstanceType<T>;
  static withDirection<T extends typeof MapperCursor>(
    this: T,
    cursor: CursorLike | undefined,
    direction: CursorDirection,
  ): InstanceType<T> | undefined;
  static withDirection(cursor: CursorLike | undefined, direction: CursorDirection): MapperCursor | undefined {
    return cursor && new this(cursor.node, cursor.index, direction);
  }

  /** The beginning of the next node in the line of text, if there is one. */
  static siblingForwardNode<T extends typeof MapperCursor>(this: T, cursor: CursorLike): InstanceType<T> | undefined {
    const node = cursor.node.effectiveInlineNextSibling;
    return node && !node.isSynthetic ? (new this(node, 0, cursor.direction) as InstanceType<T>) : undefined;
  }
  /** The beginning of the one before. */
  static siblingBackwardNode<T extends typeof MapperCursor>(this: T, cursor: CursorLike): InstanceType<T> | undefined {
    const node = cursor.node.effectiveInlinePrevSibling;
    return node && !node.isSynthetic ? (new this(node, 0, cursor.direction) as InstanceType<T>) : undefined;
  }
}
