import { isTracking } from "@zorvy/signals";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { trackWholeDocument } from "../../common/trackWholeDocument.ts";
import { InheritStyles, type StyleGroup } from "./InheritStyles.ts";
import type { InheritedGroup, StyleLayer } from "./StyleLayer.ts";

/** The formatting at a node of the tree. This class is for nodes without own formatting, which only inherit it. */
@registerNodeType
export class TreeBaseStyle extends InheritStyles {
  static override _typeName: string | undefined = "TreeBaseStyle";

  /** The formatting that the node inherits: that of its displayed parent, or of the document. */
  get parentStyles(): TreeBaseStyle | undefined {
    const node = this.base as ModelTreeNode | undefined;
    return stylesOf(node?.effectiveParent) ?? stylesOf(node?.parent) ?? (this.hasRoot ? this.root.styles : undefined);
  }

  /**
   * Returns the formatting that text and paragraphs in the node inherit. In tables, `mask` contains the parts of the
   * table that they belong to: see `TableStyleMask`.
   */
  layer(group: InheritedGroup, mask?: number): StyleLayer | undefined {
    return this.parentStyles?.layer(group, mask);
  }
  /** The formatting that runs in the node inherit if they have no character style. */
  get runLayer(): StyleLayer | undefined {
    return this.layer("rPr")?.with(this.root.styles?.getDefault("character"));
  }

  override lookUp(group: StyleGroup, path: string, mask?: number): any {
    return isTracking()
      ? trackWholeDocument(this, () => this.findValue(group, path, mask))
      : this.findValue(group, path, mask);
  }

  /** Returns the result of `lookUp`, without tracking for observers. */
  protected findValue(group: StyleGroup, path: string, mask?: number): any {
    return group === "rPr" || group === "pPr"
      ? this.layer(group, mask)?.get(path)
      : this.parentStyles?.lookUp(group, path, mask);
  }
}

function stylesOf(node: ModelTreeNode | undefined): TreeBaseStyle | undefined {
  return (node as { styles?: TreeBaseStyle } | undefined)?.styles;
}
