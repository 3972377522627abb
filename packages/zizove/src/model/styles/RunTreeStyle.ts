import { isTracking } from "@zorvy/signals";
import { nodeField } from "../../common/fields.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { isUnchangedSince, takeTimestamp } from "../../common/modelClock.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { trackWholeDocument } from "../../common/trackWholeDocument.ts";
import { findRunLayer, inheritedStylesOfRun, isLinkInToc } from "./findRunLayer.ts";
import type { StyleGroup } from "./InheritStyles.ts";
import type { InheritedGroup, StyleLayer } from "./StyleLayer.ts";
import type { CharValue } from "./styleValues.ts";
import { TextStyles } from "./TextStyles.ts";
import type { TreeBaseStyle } from "./TreeBaseStyle.ts";
import { TreeOwnStyle } from "./TreeOwnStyle.ts";

/** The formatting of a run, including inherited formatting. Text, pictures and paragraph marks have it. */
@registerNodeType
export class RunTreeStyle extends TreeOwnStyle<TextStyles> {
  static override _typeName: string | undefined = "RunTreeStyle";

  @nodeField(() => TextStyles, { madeOnUse: true, destroysReplaced: true }) override accessor ownStyles!: TextStyles;

  #layer: StyleLayer | undefined;
  #seen = 0;

  override get parentStyles(): TreeBaseStyle | undefined {
    return (this.base && inheritedStylesOfRun(this.base as ModelTreeNode)) ?? super.parentStyles;
  }

  /** Returns the value that the run would have without own formatting and without a character style. */
  getInheritedCharStyle<Path extends string>(path: Path): CharValue<Path> {
    if (isTracking()) return trackWholeDocument(this, () => this.getInheritedCharStyle(path));
    const { parentStyles } = this;
    return (this.ownStyles.getRPr()?.styleId ? parentStyles?.layer("rPr") : parentStyles?.runLayer)?.get(path);
  }

  get shouldSuppressTocHyperlinkStyle(): boolean {
    return !!this.base && isLinkInToc(this.base as ModelTreeNode, this.ownStyles.charStyleClass);
  }

  protected override findValue(group: StyleGroup, path: string, mask?: number): any {
    if (group !== "rPr") return this.parentStyles?.lookUp(group, path, mask);
    return this.ownStyles.getOwnCharStyle(path) ?? this.layer(group)?.get(path);
  }

  /** Returns the formatting from the run's style and its surroundings. */
  override layer(group: InheritedGroup): StyleLayer | undefined {
    if (group !== "rPr") return super.layer(group);
    if (!isUnchangedSince(this.#seen)) {
      this.#layer = this.base && findRunLayer(this.base as ModelTreeNode, this.ownStyles.getRPr()?.styleId);
      this.#seen = takeTimestamp();
    }
    return this.#layer;
  }
}
