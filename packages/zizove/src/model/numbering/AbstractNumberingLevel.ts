import { field, holds } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { ParagraphStyles } from "../styles/ParagraphStyles.ts";
import { quickGet } from "../styles/quickGet.ts";
import type { LevelValue } from "../styles/styleValues.ts";

/** A level of a list: its labels, and the formatting of labels and paragraphs. */
@registerNodeType
export class AbstractNumberingLevel extends ParagraphStyles {
  static override _typeName: string | undefined = "AbstractNumberingLevel";

  /** The number of the level, starting at 0. */
  @field @holds("number") accessor ilvl!: number;
  @field @holds("number") accessor start: number | undefined;
  @field @holds({ val: "string", format: "string" }) accessor numFmt: { val?: string; format?: string } | undefined;
  /** The level that restarts the numbering of this one. */
  @field @holds("number") accessor lvlRestart: number | undefined;
  /** The paragraph style that is linked to this level. */
  @field @holds("string") accessor styleId: string | undefined;
  /** Whether the label contains the numbers of higher levels as decimals. */
  @field @holds("boolean") accessor isLgl: boolean | undefined;
  /** The separator between the label and the text. */
  @field @holds("string") accessor suff: string | undefined;
  /** The template of the label, such as "%1.%2.". */
  @field @holds({ val: "string", null: "boolean" }) accessor lvlText: { val?: string; null?: boolean } | undefined;
  @field @holds("number") accessor lvlPicBulletId: number | undefined;
  @field @holds("string") accessor lvlJc: string | undefined;
  /**
   * Only for overrides: whether `start` is only the base for counting, so that the list continues the numbering of
   * previous lists.
   */
  @field @holds("boolean") accessor keepsCounting: boolean | undefined;

  /** Whether a list that overrides a level with this one restarts its numbering. */
  get restartsList(): boolean {
    return this.start !== undefined && !this.keepsCounting;
  }

  getNumberingStyle<Path extends string>(path: Path): LevelValue<Path> {
    return quickGet(this, path);
  }
}
