import { nodeField } from "../../common/fields.ts";
import { ComplexFieldHyperlinkIdentity, TocIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import type { InheritStyles, StyleGroup } from "./InheritStyles.ts";
import { TextStyles } from "./TextStyles.ts";
import { TreeOwnStyle } from "./TreeOwnStyle.ts";

/** Answers what the formatting of a run is: of text, a picture, or a paragraph's mark. */
@registerNodeType
export class RunTreeStyle extends TreeOwnStyle<TextStyles> {
  static override _typeName: string | undefined = "RunTreeStyle";

  @nodeField(() => TextStyles, { madeOnUse: true, destroysReplaced: true }) override accessor ownStyles!: TextStyles;

  /** The paragraph may be displayed with the formatting of another one, whose mark a tracked change has left. */
  override get parentStyles(): InheritStyles | undefined {
    const parent = (this.base as ModelTreeNode | undefined)?.effectiveParent;
    return (parent as { effectiveStyles?: InheritStyles } | undefined)?.effectiveStyles ?? super.parentStyles;
  }

  /** What the run would have if it said nothing itself and named no style. */
  getInheritedCharStyle(path: string): any {
    return this.defaultCharStyleClass?.lookUp("rPr", path) ?? this.parentStyles?.lookUp("rPr", path);
  }

  /** Links in a table of contents look like the entries that they are, not like links. */
  get shouldSuppressTocHyperlinkStyle(): boolean {
    const style = this.ownStyles.charStyleClass;
    const node = this.base as ModelTreeNode | undefined;
    if (!style || !node?.hasAnchorMeta) return false;
    const { styles } = this.root;
    if (style !== styles?.find("Hyperlink") && style !== styles?.find("FollowedHyperlink")) return false;
    const { anchorMeta } = node;
    return !!anchorMeta.findRef(ComplexFieldHyperlinkIdentity.is) && !!anchorMeta.findRef(TocIdentity.is);
  }

  override lookUp(group: StyleGroup, path: string, mask?: number): any {
    if (group !== "rPr") return this.parentStyles?.lookUp(group, path, mask);
    const { ownStyles } = this;
    return (
      ownStyles.getOwnCharStyle(path) ??
      (this.shouldSuppressTocHyperlinkStyle ? undefined : ownStyles.charStyleClass?.lookUp(group, path)) ??
      this.getInheritedCharStyle(path)
    );
  }
}
