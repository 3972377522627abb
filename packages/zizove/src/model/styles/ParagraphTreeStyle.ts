import { isTracking } from "@zorvy/signals";
import { nodeField } from "../../common/fields.ts";
import { isUnchangedSince, takeTimestamp } from "../../common/modelClock.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { trackWholeDocument } from "../../common/trackWholeDocument.ts";
import type { Numbering } from "../numbering/Numbering.ts";
import type { StyleGroup } from "./InheritStyles.ts";
import { mergeTabStops } from "./mergeTabStops.ts";
import { ParagraphStyles } from "./ParagraphStyles.ts";
import { type InheritedGroup, StyleLayer } from "./StyleLayer.ts";
import type { LevelValue, ParagraphValue } from "./styleValues.ts";
import { TreeOwnStyle } from "./TreeOwnStyle.ts";

/** The formatting of a paragraph, including inherited formatting. */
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

  /** Returns a property of the paragraph's list, such as "lvlText.val", by default for the paragraph's own level. */
  getNumberingStyle<Path extends string>(path: Path, level = this.numberingLevel): LevelValue<Path> {
    return this.numberingStyle?.getNumberingStyle(path, level);
  }

  /** Returns the value that the paragraph would have without own formatting and without a style. */
  getInheritedParagraphStyle<Path extends string>(path: Path): ParagraphValue<Path> {
    return isTracking()
      ? trackWholeDocument(this, () => this.getInheritedParagraphStyle(path))
      : this.#outerLayer("pPr")?.get(path);
  }

  /** Returns the value that the paragraph would have without own formatting, from its styles and its list. */
  getStyledParagraphStyle<Path extends string>(path: Path): ParagraphValue<Path> {
    return isTracking()
      ? trackWholeDocument(this, () => this.getStyledParagraphStyle(path))
      : this.#styleLayer("pPr")?.get(path);
  }

  protected override findValue(group: StyleGroup, path: string, mask?: number): any {
    // Paragraph properties are looked up without a layer for the paragraph itself, because most paragraphs have own
    // properties, which a layer would only copy.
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

  /**
   * Returns the formatting from the paragraph's styles, its list and its surroundings. For characters, this includes
   * the own formatting of the paragraph.
   */
  #styleLayer(group: InheritedGroup): StyleLayer | undefined {
    if (!isUnchangedSince(this.#seen)) {
      this.#layers = {};
      this.#runLayer = undefined;
    }
    const known = this.#layers[group];
    if (known) return known;
    const layer = group === "rPr" ? this.#characterLayer() : this.#paragraphLayer();
    this.#layers[group] = layer;
    this.#seen = takeTimestamp();
    return layer;
  }

  #characterLayer(): StyleLayer | undefined {
    const { paragraphStyleClass, charStyleClass } = this.ownStyles;
    return this.#withOwn("rPr", this.#outerLayer("rPr")?.with(paragraphStyleClass).with(charStyleClass));
  }

  /**
   * A list that the paragraph itself refers to takes precedence over its style, but not one that the style refers to.
   */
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
