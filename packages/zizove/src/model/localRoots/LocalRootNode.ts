import { withBase } from "../../common/BasedNode.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";

/**
 * The root of content that doesn't stand in the body: a header, a footer, a comment. It has no parent and no siblings
 * but is part of its base, through which it finds the document. The document knows all its local roots.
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

  /** Does nothing: a local root has no parent. */
  override setParent(): this {
    return this;
  }
}
