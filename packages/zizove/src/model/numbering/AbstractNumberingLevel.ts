import { field, hasType } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { ParagraphStyles } from "../styles/ParagraphStyles.ts";
import { quickGet } from "../styles/quickGet.ts";
import type { LevelValue } from "../styles/styleValues.ts";

/** A level of a list: its labels, and the formatting of labels and paragraphs. */
@registerNodeType
export class AbstractNumberingLevel extends ParagraphStyles {
  static override _typeName: string | undefined = "AbstractNumberingLevel";

  /** The number of the level, starting at 0. */
  @field @hasType("number") accessor ilvl!: number;
  @field @hasType("number") accessor start: number | undefined;
  @field @hasType({ val: "string", format: "string" }) accessor numFmt: { val?: string; format?: string } | undefined;
  /** The level that restarts the numbering of this one. */
  @field @hasType("number") accessor lvlRestart: number | undefined;
  /** The paragraph style that is linked to this level. */
  @field @hasType("string") accessor styleId: string | undefined;
  /** Whether the label contains the numbers of higher levels as decimals. */
  @field @hasType("boolean") accessor isLgl: boolean | undefined;
  /** The separator between the label and the text. */
  @field @hasType("string") accessor suff: string | undefined;
  /** The template of the label, such as "%1.%2.". */
  @field @hasType({ val: "string", null: "boolean" }) accessor lvlText: { val?: string; null?: boolean } | undefined;
  @field @hasType("number") accessor lvlPicBulletId: number | undefined;
  @field @hasType("string") accessor lvlJc: string | undefined;
  /**
   * Only for overrides: whether `start` is only the base for counting, so that the list continues the numbering of
   * previous lists.
   */
  @field @hasType("boolean") accessor keepsCounting: boolean | undefined;

  /** Whether a list that overrides a level with this one restarts its numbering. */
  get restartsList(): boolean {
    return this.start !== undefined && !this.keepsCounting;
  }

  getNumberingStyle<Path extends string>(path: Path): LevelValue<Path> {
    return quickGet(this, path);
  }
}
