import { BasedNode } from "../../common/BasedNode.ts";
import { NumberingIdentity } from "../../common/identities.ts";
import { FontString } from "../fonts/FontString.ts";
import type { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import type { CharValue } from "../styles/styleValues.ts";
import type { Numbering } from "./Numbering.ts";
import { formatLevelValue, type NumberingLookup, numberingFormat } from "./numberingFormat.ts";

/** The label of a list paragraph. Created on demand, and never part of the tree. */
@NumberingIdentity.identify
export class NumberingNode extends BasedNode {
  constructor(readonly parent: ParagraphNode) {
    super();
    this.setBase(parent, { isChange: false });
  }

  get numbering(): Numbering | undefined {
    return this.parent.numberingStyle;
  }

  /** The text of the label. */
  get value(): string {
    const path = this.#path;
    return path.length ? numberingFormat(path, this.#lookUp) : "";
  }

  get numFmt(): { val?: string } | undefined {
    return this.#lookUp("numFmt");
  }
  get lvlJc(): string | undefined {
    return this.parent.styles.getNumberingStyle("lvlJc", this.#level);
  }
  get isLgl(): boolean | undefined {
    return this.#lookUp("isLgl");
  }

  /** The formatting of the label: that of its level, and otherwise that of the paragraph mark. */
  get markerStyle(): FontString {
    return new FontString(this);
  }

  getCharStyle<Path extends string>(path: Path): CharValue<Path> {
    const own = this.numbering?.getCharStyle(path, this.#level);
    // A label isn't underlined only because the text is.
    return path === "u" ? own : (own ?? this.parent.glyphNode.styles.getCharStyle(path));
  }

  /** Returns the chapter number for a heading: the number of one level, where 1 is the first level. */
  getChapterNumber(level: number): string {
    const path = this.#path;
    return level >= 1 && level <= path.length ? formatLevelValue(level - 1, path, this.#lookUp) : "";
  }

  get #path(): readonly number[] {
    return this.parent.root.paragraphs?.numberingPathOf(this.parent) ?? [];
  }

  /** Files can omit the level, which then is the first one. */
  get #level(): number {
    return this.parent.numberingLevel ?? 0;
  }

  readonly #lookUp: NumberingLookup = (key, level = this.#level) => this.parent.styles.getNumberingStyle(key, level);
}
