import { field, holds } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { ParagraphStyles } from "../styles/ParagraphStyles.ts";
import { quickGet } from "../styles/quickGet.ts";
import type { LevelValue } from "../styles/styleValues.ts";

/** One level of a list: how its labels look, and the formatting of labels and paragraphs. */
@registerNodeType
export class AbstractNumberingLevel extends ParagraphStyles {
  static override _typeName: string | undefined = "AbstractNumberingLevel";

  /** The level's place, counted from 0. */
  @field @holds("number") accessor ilvl!: number;
  @field @holds("number") accessor start: number | undefined;
  @field @holds({ val: "string", format: "string" }) accessor numFmt: { val?: string; format?: string } | undefined;
  /** The level after which the numbers of this one begin again. */
  @field @holds("number") accessor lvlRestart: number | undefined;
  /** The paragraph style whose paragraphs stand at this level. */
  @field @holds("string") accessor styleId: string | undefined;
  /** Whether the numbers of the levels above are written in decimal. */
  @field @holds("boolean") accessor isLgl: boolean | undefined;
  /** What stands between the label and the text. */
  @field @holds("string") accessor suff: string | undefined;
  /** The template of the label: "%1.%2." */
  @field @holds({ val: "string", null: "boolean" }) accessor lvlText: { val?: string; null?: boolean } | undefined;
  @field @holds("number") accessor lvlPicBulletId: number | undefined;
  @field @holds("string") accessor lvlJc: string | undefined;
  /** In an override: `start` only says what the level counts from, and the list goes on where others have stopped. */
  @field @holds("boolean") accessor keepsCounting: boolean | undefined;

  /** Whether a list that overrides a level with this one begins anew there. */
  get restartsList(): boolean {
    return this.start !== undefined && !this.keepsCounting;
  }

  getNumberingStyle<Path extends string>(path: Path): LevelValue<Path> {
    return quickGet(this, path);
  }
}
