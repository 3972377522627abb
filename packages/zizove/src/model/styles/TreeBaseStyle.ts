import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { InheritStyles, type StyleGroup } from "./InheritStyles.ts";

/** Answers what the formatting is at a node of the tree. This one has nothing to say itself and asks the parent's. */
@registerNodeType
export class TreeBaseStyle extends InheritStyles {
  static override _typeName: string | undefined = "TreeBaseStyle";

  /** What the node inherits from: its parent as displayed, or the document's styles. */
  get parentStyles(): InheritStyles | undefined {
    const node = this.base as ModelTreeNode | undefined;
    return stylesOf(node?.effectiveParent) ?? stylesOf(node?.parent) ?? (this.hasRoot ? this.root.styles : undefined);
  }

  override lookUp(group: StyleGroup, path: string, mask?: number): any {
    return this.parentStyles?.lookUp(group, path, mask);
  }
}

function stylesOf(node: ModelTreeNode | undefined): InheritStyles | undefined {
  return (node as { styles?: InheritStyles } | undefined)?.styles;
}
