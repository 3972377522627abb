import { ModelTreeNode } from "../common/ModelTreeNode.ts";

/** On which side of a boundary a cursor leans: where lines or pages part, both sides are one place in the text. */
export const CursorDirection = { LEFT: -1, NO: 0, RIGHT: 1 } as const;
export type CursorDirection = (typeof CursorDirection)[keyof typeof CursorDirection];

/** What a cursor can be made of. */
export interface CursorLike {
  readonly node: ModelTreeNode;
  readonly index: number;
  readonly direction?: CursorDirection;
}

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
}
