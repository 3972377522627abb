import { withBase } from "../../common/BasedNode.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";

/**
 * The root of content outside the body, such as a header, footer or comment. It has no parent and no siblings, and
 * finds the document through its base. `localRoots` of the document contains all of these.
 */
export abstract class LocalRootNode extends withBase(ModelTreeNode) {
  constructor(id?: string) {
    super(id);
    this.whenRoot((root) => {
      root.localRoots?.add(this);
      this.onDestroy(() => root.localRoots?.delete(this));
    });
  }

  override get hasRoot(): boolean {
    return this.base?.hasRoot ?? false;
  }

  override get localRoot(): this {
    return this;
  }
  override get hasLocalRoot(): boolean {
    return true;
  }
  override get isLocalRoot(): boolean {
    return true;
  }

  override get index(): string {
    return "";
  }

  /** Does nothing, because a local root has no parent. */
  override setParent(): this {
    return this;
  }
}
