import { isTracking } from "@zorvy/signals";
import { nodeField } from "../../common/fields.ts";
import { followDocument } from "../../common/followDocument.ts";
import { isQuietSince, lookNow } from "../../common/modelClock.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import type { Numbering } from "../numbering/Numbering.ts";
import type { StyleGroup } from "./InheritStyles.ts";
import { mergeTabStops } from "./mergeTabStops.ts";
import { ParagraphStyles } from "./ParagraphStyles.ts";
import { type InheritedGroup, StyleLayer } from "./StyleLayer.ts";
import type { LevelValue, ParagraphValue } from "./styleValues.ts";
import { TreeOwnStyle } from "./TreeOwnStyle.ts";

/** The formatting of a paragraph, with all that it inherits. */
@registerNodeType
export class ParagraphTreeStyle extends TreeOwnStyle<ParagraphStyles> {
  static override _typeName: string | undefined = "ParagraphTreeStyle";

  @nodeField(() => ParagraphStyles, { madeOnUse: true, destroysReplaced: true })
  override accessor ownStyles!: ParagraphStyles;

  #layers: { [Group in InheritedGroup]?: StyleLayer } = {};
  #runLayer: StyleLayer | undefined;
  #seen = 0;

  get numberingId(): number | undefined {
    return this.ownStyles.numberingId;
  }
  get numberingLevel(): number | undefined {
    return this.ownStyles.numberingLevel;
  }
  get numberingStyle(): Numbering | undefined {
    return this.ownStyles.numberingStyle;
  }

  /** A property of the paragraph's list at a level, by default the paragraph's own: "lvlText.val". */
  getNumberingStyle<Path extends string>(path: Path, level = this.numberingLevel): LevelValue<Path> {
    return this.numberingStyle?.getNumberingStyle(path, level);
  }

  /** What the paragraph would have if it said nothing itself and named no style. */
  getInheritedParagraphStyle<Path extends string>(path: Path): ParagraphValue<Path> {
    return isTracking()
      ? followDocument(this, () => this.getInheritedParagraphStyle(path))
      : this.#outerLayer("pPr")?.get(path);
  }

  /** What the paragraph has from its styles and its list, where it says nothing itself. */
  getStyledParagraphStyle<Path extends string>(path: Path): ParagraphValue<Path> {
    return isTracking()
      ? followDocument(this, () => this.getStyledParagraphStyle(path))
      : this.#styleLayer("pPr")?.get(path);
  }

  protected override findValue(group: StyleGroup, path: string, mask?: number): any {
    // Most paragraphs have properties of their own, which a layer would only repeat.
    if (group !== "pPr") return super.findValue(group, path, mask);
    const { ownStyles } = this;
    if (path === "tabs") return mergeTabStops(this.#styleLayer(group)?.get(path), ownStyles.getOwnParagraphStyle(path));
    return ownStyles.getOwnParagraphStyle(path) ?? this.#styleLayer(group)?.get(path);
  }

  override layer(group: InheritedGroup): StyleLayer | undefined {
    const layer = this.#styleLayer(group);
    return group === "pPr" ? this.#withOwn(group, layer) : layer;
  }

  override get runLayer(): StyleLayer | undefined {
    this.#styleLayer("rPr");
    return (this.#runLayer ??= super.runLayer);
  }

  /** What the paragraph's styles and its list say, and all around it; of characters also what it says itself. */
  #styleLayer(group: InheritedGroup): StyleLayer | undefined {
    if (!isQuietSince(this.#seen)) {
      this.#layers = {};
      this.#runLayer = undefined;
    }
    const known = this.#layers[group];
    if (known) return known;
    const layer = group === "rPr" ? this.#characterLayer() : this.#paragraphLayer();
    this.#layers[group] = layer;
    this.#seen = lookNow();
    return layer;
  }

  #characterLayer(): StyleLayer | undefined {
    const { paragraphStyleClass, charStyleClass } = this.ownStyles;
    return this.#withOwn("rPr", this.#outerLayer("rPr")?.with(paragraphStyleClass).with(charStyleClass));
  }

  /** A list that the paragraph names counts more than its style; one that the style names, less. */
  #paragraphLayer(): StyleLayer | undefined {
    const { paragraphStyleClass: style, numberingStyle: list } = this.ownStyles;
    const layer = this.#outerLayer("pPr")?.with(style?.withoutList);
    if (!list) return layer;
    const withList = layer?.with(list, this.numberingLevel ?? 0);
    return this.ownStyles.getOwnParagraphStyle("numPr") ? withList : withList?.with(style?.overList);
  }

  #outerLayer(group: InheritedGroup): StyleLayer | undefined {
    return this.parentStyles?.layer(group)?.with(this.defaultParagraphStyleClass);
  }

  #withOwn(group: InheritedGroup, layer: StyleLayer | undefined): StyleLayer | undefined {
    const { ownStyles } = this;
    if (!ownStyles.displayed(group)) return layer;
    const own = {
      getCharStyle: (path: string) => ownStyles.getOwnCharStyle(path),
      getParagraphStyle: (path: string) => ownStyles.getOwnParagraphStyle(path),
    };
    return new StyleLayer(group, own, 0, layer);
  }
}
