/*
 * Links a node to its parent and answers questions about the root by passing them up from parent
 * to parent.
 */
import { assertIsDefined } from "./assertIsDefined.ts";
import { EgModelNode } from "./EgModelNode.ts";

/** A node with a parent. */
export abstract class EgChildNode extends EgModelNode {
  _parent: EgChildNode | undefined;

  get parent(): EgChildNode {
    assertIsDefined(this._parent, "No parent element in ChildNode");
    return this._parent;
  }

  get hasParent(): boolean {
    return this._parent !== undefined;
  }

  get root(): EgChildNode | undefined {
    return this.parent.root;
  }

  get hasRoot(): boolean {
    // A node without a parent falls back to its own isRoot, so here it gives false, where root
    // would throw.
    return this._parent?.hasRoot ?? this.isRoot;
  }

  get isRoot(): boolean {
    return false;
  }

  unsafeSetParent(parent: EgChildNode | undefined): void {
    this._parent = parent;
  }

  setParent(parent: EgChildNode | undefined): this {
    this.unsafeSetParent(parent);
    return this;
  }
}
