import { assertIsDefined } from "./assertIsDefined.ts";
import { EgModelNode } from "./EgModelNode.ts";

const NO_BASE =
  '"base" class is undefined, make sure you have added style to base element or you could set root manually with "setBase" method';

/** A node with a root, or a record that belongs to such a node. */
export interface Rooted {
  readonly root: EgModelNode | undefined;
  readonly hasRoot: boolean;
}

/** A record that belongs to another node. */
export abstract class EgBasedNode extends EgModelNode implements Rooted {
  base: (EgModelNode & Partial<Rooted>) | undefined;

  get root(): EgModelNode {
    const root = this.base?.root;
    assertIsDefined(root, NO_BASE);
    return root;
  }

  get hasRoot(): boolean {
    return this.base?.hasRoot ?? false;
  }

  setBase(base: EgModelNode): this {
    this.base = base;
    return this;
  }
}
