import { ParagraphIdentity, TableCellIdentity } from "../common/identities.ts";
import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import { isTextNodeBase } from "../model/inline/TextNodeBase.ts";
import { CursorDirection, type CursorLike, MapperCursor } from "./MapperCursor.ts";

/** A cursor with information about its position in the node, and about the kind of the node. */
export class MapperCursorWithEdges extends MapperCursor {
  get isInStart(): boolean {
    return this.index === 0;
  }
  get isInEnd(): boolean {
    return this.index === this.node.size;
  }
  get isLeft(): boolean {
    return this.direction === CursorDirection.LEFT;
  }
  get isRight(): boolean {
    return this.direction === CursorDirection.RIGHT;
  }

  get isCellCursor(): boolean {
    return TableCellIdentity.is(this.node);
  }
  /** Whether the cursor is in a paragraph, including its start. */
  get isTextCursor(): boolean {
    const { node } = this;
    return ParagraphIdentity.is(node.parent) && (!node.isSynthetic || node === node.parent.head);
  }
  get isTextBasedCursor(): boolean {
    return isTextNodeBase(this.node);
  }

  /** Changes this cursor itself. Only for a cursor that no other code refers to. */
  mutate(changes: Partial<CursorLike>): this {
    return Object.assign(this, changes);
  }

  clone(): MapperCursorWithEdges {
    return new MapperCursorWithEdges(this);
  }

  /** Returns the same position with another direction. */
  static withDirection({ node, index }: CursorLike, direction: CursorDirection): MapperCursorWithEdges {
    return new MapperCursorWithEdges(node, index, direction);
  }
  static from(node: ModelTreeNode, index?: number, direction?: CursorDirection): MapperCursorWithEdges {
    return new MapperCursorWithEdges(node, index, direction);
  }
  static left(node: ModelTreeNode, index?: number): MapperCursorWithEdges {
    return new MapperCursorWithEdges(node, index, CursorDirection.LEFT);
  }
  static right(node: ModelTreeNode, index?: number): MapperCursorWithEdges {
    return new MapperCursorWithEdges(node, index, CursorDirection.RIGHT);
  }
}
