import { ParagraphIdentity, TableCellIdentity } from "../common/identities.ts";
import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import { isTextNodeBase } from "../model/inline/TextNodeBase.ts";
import { CursorDirection, type CursorLike, MapperCursor } from "./MapperCursor.ts";

/** A cursor that knows where it stands in its node, and what kind of node that is. */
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
  /** Whether the cursor stands in a paragraph, its very beginning included. */
  get isTextCursor(): boolean {
    const { node } = this;
    return ParagraphIdentity.is(node.parent) && (!node.isSynthetic || node === node.parent.head);
  }
  get isTextBasedCursor(): boolean {
    return isTextNodeBase(this.node);
  }

  /** Moves this very cursor. Only for one that nobody else holds. */
  mutate(changes: Partial<CursorLike>): this {
    return Object.assign(this, changes);
  }

  clone(): MapperCursorWithEdges {
    return new MapperCursorWithEdges(this);
  }

  /** The same place, leaning to a side. */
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
