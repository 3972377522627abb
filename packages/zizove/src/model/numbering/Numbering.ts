import { logger } from "@zorvy/signals";
import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType, serialize } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { OwnedNodes } from "../../common/OwnedNodes.ts";
import type { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import type { CharValue, LevelValue, ParagraphValue } from "../styles/styleValues.ts";
import type { AbstractNumbering } from "./AbstractNumbering.ts";
import { AbstractNumberingLevel } from "./AbstractNumberingLevel.ts";

/**
 * A list, which paragraphs refer to by id. It uses the formatting of its definition, except for levels that it
 * overrides.
 *
 * Its numbering continues that of previous lists with the same definition. A new list that should start at 1 must
 * therefore override `start`.
 */
@registerNodeType
export class Numbering extends BasedNode {
  static override _typeName: string | undefined = "Numbering";

  @field @hasType("number") accessor numId!: number;
  @field @hasType("number") accessor abstractNumId!: number;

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

  /** The paragraphs of the list in document order. */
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

  /** Returns a property of a level itself, such as "lvlText.val". */
  getNumberingStyle<Path extends string>(path: Path, ilvl: number | undefined): LevelValue<Path> {
    return this.getLvlOverride(ilvl)?.getNumberingStyle(path) ?? this.abstractNum?.getNumberingStyle(path, ilvl);
  }
}
