import { nodeField } from "../../common/fields.ts";
import { ComplexFieldHyperlinkIdentity, TocIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { isQuietSince, lookNow } from "../../common/modelClock.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { FontString } from "../fonts/FontString.ts";
import { fontStringKey } from "../fonts/fontStringKey.ts";
import type { StyleGroup } from "./InheritStyles.ts";
import type { InheritedGroup, StyleLayer } from "./StyleLayer.ts";
import { TextStyles } from "./TextStyles.ts";
import type { TreeBaseStyle } from "./TreeBaseStyle.ts";
import { TreeOwnStyle } from "./TreeOwnStyle.ts";

/** Answers what the formatting of a run is: of text, a picture, or a paragraph's mark. */
@registerNodeType
export class RunTreeStyle extends TreeOwnStyle<TextStyles> {
  static override _typeName: string | undefined = "RunTreeStyle";

  @nodeField(() => TextStyles, { madeOnUse: true, destroysReplaced: true }) override accessor ownStyles!: TextStyles;

  #inherited: StyleLayer | undefined;
  #renderStyle: FontString | undefined;
  #seen = 0;

  /** The paragraph may be displayed with the formatting of another one, whose mark a tracked change has left. */
  override get parentStyles(): TreeBaseStyle | undefined {
    const parent = (this.base as ModelTreeNode | undefined)?.effectiveParent;
    return (parent as { effectiveStyles?: TreeBaseStyle } | undefined)?.effectiveStyles ?? super.parentStyles;
  }

  /** What the run would have if it said nothing itself and named no style. */
  getInheritedCharStyle(path: string): any {
    this.followChanges();
    return this.#outerLayer?.get(path);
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

  /** How text with this formatting is drawn. All runs that look the same share the answer. */
  get renderStyle(): FontString {
    this.followChanges();
    const layer = this.#styleLayer;
    return (this.#renderStyle ??= this.#findRenderStyle(layer));
  }

  #findRenderStyle(layer: StyleLayer | undefined): FontString {
    if (!layer) return new FontString(this);
    const key = fontStringKey(this.ownStyles.getRPr());
    let style = layer.fontStrings.get(key);
    if (!style) layer.fontStrings.set(key, (style = new FontString(this)));
    return style;
  }

  override lookUp(group: StyleGroup, path: string, mask?: number): any {
    if (group !== "rPr") return this.parentStyles?.lookUp(group, path, mask);
    this.followChanges();
    return this.ownStyles.getOwnCharStyle(path) ?? this.#styleLayer?.get(path);
  }

  override layer(group: InheritedGroup): StyleLayer | undefined {
    return group === "rPr" ? this.#styleLayer : super.layer(group);
  }

  /** What the run's style says, and all around it. */
  get #styleLayer(): StyleLayer | undefined {
    if (isQuietSince(this.#seen)) return this.#inherited;
    const style = this.shouldSuppressTocHyperlinkStyle ? undefined : this.ownStyles.charStyleClass;
    this.#inherited = this.#outerLayer?.with(style);
    this.#renderStyle = undefined;
    this.#seen = lookNow();
    return this.#inherited;
  }

  get #outerLayer(): StyleLayer | undefined {
    return this.parentStyles?.layer("rPr")?.with(this.defaultCharStyleClass);
  }
}
