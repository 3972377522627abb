import { logger } from "@zorvy/signals";
import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType, serialize } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { OwnedNodes } from "../../common/OwnedNodes.ts";
import type { StyleClass } from "../documentStyles/StyleClass.ts";
import type { CharValue, LevelValue, ParagraphValue } from "../styles/styleValues.ts";
import { AbstractNumberingLevel } from "./AbstractNumberingLevel.ts";
import type { Numbering } from "./Numbering.ts";

/**
 * The definition of a list: the formatting of its levels. Several lists can share it. It can also just refer to a list
 * style (`numStyleLink`), and then uses the definition of that style's list.
 */
@registerNodeType
export class AbstractNumbering extends BasedNode {
  static override _typeName: string | undefined = "AbstractNumbering";

  #isCyclic = false;

  @field @hasType("number") accessor abstractNumId!: number;
  @field @hasType("string") accessor multiLevelType: string | undefined;
  @field @hasType("string") accessor name: string | undefined;
  /** The id of the list style that this definition belongs to. */
  @field @hasType("string") accessor styleLink: string | undefined;
  @field @hasType("string") accessor numStyleLink: string | undefined;

  readonly lvl = new OwnedNodes<number, AbstractNumberingLevel>(
    this,
    () => AbstractNumberingLevel,
    (level) => level.ilvl,
  );
  @serialize readonly lvlCollection = this.lvl.collection;

  get hasAbstractNumId(): boolean {
    return this.abstractNumId !== undefined;
  }

  get numStyleLinkStyle(): StyleClass | undefined {
    return this.numStyleLink && this.hasRoot ? this.root.styles?.getById(this.numStyleLink) : undefined;
  }
  /** The list of the list style that this definition refers to. */
  get linkedNumberingStyle(): Numbering | undefined {
    const id = this.numStyleLinkStyle?.ownStyles.getOwnParagraphStyle("numPr.numId");
    return id ? this.root.numbering?.getNumById(id) : undefined;
  }
  get numStyleLinkAbstractNum(): AbstractNumbering | undefined {
    return this.linkedNumberingStyle?.abstractNum;
  }

  getNumberingLevel(ilvl: number | undefined): AbstractNumberingLevel | undefined {
    return ilvl === undefined ? undefined : this.lvl.get(ilvl);
  }

  addNumberingLevel(level: AbstractNumberingLevel): this {
    if (!this.lvl.add(level)) {
      logger.info("AbstractNumbering.addNumberingLevel ilvl is not defined but required", "model");
    }
    return this;
  }

  removeNumberingLevel(ilvl: number | undefined): this {
    this.lvl.remove(ilvl);
    return this;
  }

  /** Returns the level for paragraphs with a style. */
  getLevelForParagraphStyle(styleId: string): number | undefined {
    return this.#ask((definition) => {
      for (const level of definition.lvl.values()) if (level.styleId === styleId) return level.ilvl;
      return undefined;
    });
  }

  getCharStyle<Path extends string>(path: Path, ilvl: number | undefined): CharValue<Path> {
    if (ilvl === undefined) return undefined;
    return (
      this.#ask((definition) => definition.lvl.get(ilvl)?.getCharStyle(path)) ??
      this.numStyleLinkStyle?.getCharStyle(path)
    );
  }

  getParagraphStyle<Path extends string>(path: Path, ilvl: number | undefined): ParagraphValue<Path> {
    if (ilvl === undefined) return undefined;
    return (
      this.#ask((definition) => definition.lvl.get(ilvl)?.getOwnParagraphStyle(path)) ??
      this.numStyleLinkStyle?.withoutList.getParagraphStyle(path)
    );
  }

  getNumberingStyle<Path extends string>(path: Path, ilvl: number | undefined): LevelValue<Path> {
    if (ilvl === undefined) return undefined;
    return this.#ask((definition) => definition.lvl.get(ilvl)?.getNumberingStyle(path));
  }

  /**
   * Calls `question` for this definition, and then for the definitions that it refers to, until there is a result.
   * Stops at circular references, which files can contain.
   */
  #ask<Answer>(question: (definition: AbstractNumbering) => Answer | undefined): Answer | undefined {
    const own = question(this);
    if (own !== undefined || !this.numStyleLink) return own;
    const asked = new Set<AbstractNumbering>([this]);
    for (let next = this.numStyleLinkAbstractNum; next; next = next.numStyleLinkAbstractNum) {
      if (asked.has(next)) return this.#reportCycle();
      const answer = question(next);
      if (answer !== undefined) return answer;
      asked.add(next);
    }
    return undefined;
  }

  /** Only logs once, because every paragraph of the list causes this. */
  #reportCycle(): undefined {
    if (this.#isCyclic) return;
    this.#isCyclic = true;
    const { abstractNumId, numStyleLink } = this;
    logger.warn("Cycle dependency reading styles class", "model", { additional: { abstractNumId, numStyleLink } });
  }
}
