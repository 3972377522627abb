import { isTracking } from "@zorvy/signals";
import { followDocument } from "../../common/followDocument.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { InheritStyles, type StyleGroup } from "./InheritStyles.ts";
import type { InheritedGroup, StyleLayer } from "./StyleLayer.ts";

/** The formatting at a node of the tree. This one has nothing to say itself and asks the parent's. */
@registerNodeType
export class TreeBaseStyle extends InheritStyles {
  static override _typeName: string | undefined = "TreeBaseStyle";

  /** What the node inherits from: its parent as displayed, or the document's styles. */
  get parentStyles(): TreeBaseStyle | undefined {
    const node = this.base as ModelTreeNode | undefined;
    return stylesOf(node?.effectiveParent) ?? stylesOf(node?.parent) ?? (this.hasRoot ? this.root.styles : undefined);
  }

  /** What text and paragraphs inherit that stand in the node. In tables, `mask` says where: see `TableStyleMask`. */
  layer(group: InheritedGroup, mask?: number): StyleLayer | undefined {
    return this.parentStyles?.layer(group, mask);
  }
  /** What runs in the node inherit that name no style. */
  get runLayer(): StyleLayer | undefined {
    return this.layer("rPr")?.with(this.root.styles?.getDefault("character"));
  }

  override lookUp(group: StyleGroup, path: string, mask?: number): any {
    return isTracking()
      ? followDocument(this, () => this.findValue(group, path, mask))
      : this.findValue(group, path, mask);
  }

  /** What `lookUp` returns. */
  protected findValue(group: StyleGroup, path: string, mask?: number): any {
    return group === "rPr" || group === "pPr"
      ? this.layer(group, mask)?.get(path)
      : this.parentStyles?.lookUp(group, path, mask);
  }
}

function stylesOf(node: ModelTreeNode | undefined): TreeBaseStyle | undefined {
  return (node as { styles?: TreeBaseStyle } | undefined)?.styles;
}
