import { assertIsDefined } from "@zorvy/utils";
import { ModelNode } from "./ModelNode.ts";
import type { ModelRoot } from "./ModelRoot.ts";
import type { ModelTreeNode } from "./ModelTreeNode.ts";

const basedMark = Symbol("BasedNode");

type Constructor<T> = abstract new (...args: any[]) => T;

/** Adds a base to a class of nodes: the node that this node is a member of, and through which it finds its document. */
export function withBase<Base extends Constructor<ModelNode>>(Parent: Base) {
  abstract class Based extends Parent {
    #base: ModelNode | undefined;

    get base(): ModelNode | undefined {
      return this.#base;
    }

    get [basedMark](): true {
      return true;
    }

    override get owner(): ModelNode | undefined {
      return this.#base;
    }

    get assertedBase(): ModelNode {
      assertIsDefined(
        this.#base,
        '"base" class is undefined, make sure you have added style to base element or you could set root manually with "setBase" method',
      );
      return this.#base;
    }

    override get root(): ModelRoot {
      return (this.#base ?? this.assertedBase).root;
    }

    get localRoot(): ModelTreeNode {
      return (this.assertedBase as ModelTreeNode).localRoot;
    }

    get hasLocalRoot(): boolean {
      return (this.#base as ModelTreeNode | undefined)?.hasLocalRoot ?? false;
    }

    get isRoot(): boolean {
      return false;
    }

    get isLocalRoot(): boolean {
      return false;
    }

    /**
     * Makes the node a member of `base`, or of no node. The node is destroyed together with its base. `isChange` is
     * false if the base creates the node only because it was read, which doesn't change the document.
     */
    setBase(base: ModelNode | undefined, { isChange = true } = {}): this {
      if (base === this.#base) return this;
      this.disconnectDestroy(this.#base);
      const link = () => {
        this.#base = base;
      };
      this.moveToOwner(base, link, isChange);
      if (base) this.connectDestroy(base);
      return this;
    }

    override destroy(): void {
      this.disconnectDestroy(this.#base);
      super.destroy();
    }
  }
  return Based;
}

/** A node that belongs to another node but isn't in the tree: a property record, a style, a revision. */
export class BasedNode extends withBase(ModelNode) {}

/** Whether the value is a node with a base, of any class made by `withBase`. */
export function hasBase(value: unknown): value is BasedNode {
  return value instanceof ModelNode && basedMark in value;
}
