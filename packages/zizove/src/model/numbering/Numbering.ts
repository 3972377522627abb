import { logger } from "@zorvy/signals";
import { BasedNode } from "../../common/BasedNode.ts";
import { field, holds, serialize } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { OwnedNodes } from "../../common/OwnedNodes.ts";
import type { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import type { CharValue, LevelValue, ParagraphValue } from "../styles/styleValues.ts";
import type { AbstractNumbering } from "./AbstractNumbering.ts";
import { AbstractNumberingLevel } from "./AbstractNumberingLevel.ts";

/**
 * A list, which paragraphs name by its id. It looks as its definition says, but for the levels that it overrides.
 *
 * It goes on counting where another list with the same definition has stopped, unless it overrides the `start`: a new
 * list that shall begin with 1 needs that.
 */
@registerNodeType
export class Numbering extends BasedNode {
  static override _typeName: string | undefined = "Numbering";

  @field @holds("number") accessor numId!: number;
  @field @holds("number") accessor abstractNumId!: number;

  readonly lvlOverrides = new OwnedNodes<number, AbstractNumberingLevel>(
    this,
    () => AbstractNumberingLevel,
    (level) => level.ilvl,
  );
  @serialize readonly lvlOverridesCollection = this.lvlOverrides.collection;

  get abstractNum(): AbstractNumbering | undefined {
    return this.hasRoot ? this.root.numbering?.getAbstractNumsById(this.abstractNumId) : undefined;
  }
  get linkedNumberingStyle(): Numbering | undefined {
    return this.abstractNum?.linkedNumberingStyle;
  }

  /** The paragraphs of the list in the order of the document. */
  get oneLevelList(): readonly ParagraphNode[] {
    return (this.hasRoot && this.root.paragraphs?.paragraphsOf(this)) || [];
  }

  getLvlOverride(ilvl: number | undefined): AbstractNumberingLevel | undefined {
    return ilvl === undefined ? undefined : this.lvlOverrides.get(ilvl);
  }

  addLvlOverride(level: AbstractNumberingLevel): this {
    if (!this.lvlOverrides.add(level)) {
      logger.info("Numbering.addLvlOverride ilvl is not defined but required", "model");
    }
    return this;
  }

  removeLvlOverride(ilvl: number | undefined): this {
    this.lvlOverrides.remove(ilvl);
    return this;
  }

  getCharStyle<Path extends string>(path: Path, ilvl: number | undefined): CharValue<Path> {
    return this.getLvlOverride(ilvl)?.getCharStyle(path) ?? this.abstractNum?.getCharStyle(path, ilvl);
  }

  getParagraphStyle<Path extends string>(path: Path, ilvl: number | undefined): ParagraphValue<Path> {
    return this.getLvlOverride(ilvl)?.getOwnParagraphStyle(path) ?? this.abstractNum?.getParagraphStyle(path, ilvl);
  }

  /** A property of a level itself: "lvlText.val". */
  getNumberingStyle<Path extends string>(path: Path, ilvl: number | undefined): LevelValue<Path> {
    return this.getLvlOverride(ilvl)?.getNumberingStyle(path) ?? this.abstractNum?.getNumberingStyle(path, ilvl);
  }
}
