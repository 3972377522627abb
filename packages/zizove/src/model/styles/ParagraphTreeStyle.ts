import { nodeField } from "../../common/fields.ts";
import type { NumberingInstance } from "../../common/ModelRoot.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import type { StyleGroup } from "./InheritStyles.ts";
import { mergeTabStops } from "./mergeTabStops.ts";
import { ParagraphStyles } from "./ParagraphStyles.ts";
import { TreeOwnStyle } from "./TreeOwnStyle.ts";

/** Answers what the formatting of a paragraph is. */
@registerNodeType
export class ParagraphTreeStyle extends TreeOwnStyle<ParagraphStyles> {
  static override _typeName: string | undefined = "ParagraphTreeStyle";

  @nodeField(() => ParagraphStyles, { madeOnUse: true, destroysReplaced: true })
  override accessor ownStyles!: ParagraphStyles;

  get numberingId(): number | undefined {
    return this.ownStyles.numberingId;
  }
  get numberingLevel(): number | undefined {
    return this.ownStyles.numberingLevel;
  }
  get numberingStyle(): NumberingInstance | undefined {
    return this.ownStyles.numberingStyle;
  }

  /** A property of the paragraph's list at a level, by default the paragraph's own: "lvlText.val". */
  getNumberingStyle(path: string, level = this.numberingLevel): any {
    return this.numberingStyle?.getNumberingStyle(path, level);
  }

  /** What the paragraph would have if it said nothing itself and named no style. */
  getInheritedParagraphStyle(path: string): any {
    return this.#inherited("pPr", path);
  }

  override lookUp(group: StyleGroup, path: string, mask?: number): any {
    if (group !== "rPr" && group !== "pPr") return super.lookUp(group, path, mask);
    const own = this.ownStyles.lookUp(group, path);
    return path === "tabs" ? mergeTabStops(this.#inherited(group, path), own) : (own ?? this.#inherited(group, path));
  }

  #inherited(group: StyleGroup, path: string): any {
    const fromDefault = this.defaultParagraphStyleClass?.lookUp(group, path);
    if (path === "tabs") return mergeTabStops(this.parentStyles?.lookUp(group, path), fromDefault);
    return fromDefault ?? this.parentStyles?.lookUp(group, path);
  }
}
