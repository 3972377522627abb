import { logger } from "@zorvy/signals";
import { BasedNode } from "../../common/BasedNode.ts";
import { field, holds, serialize } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { OwnedNodes } from "../../common/OwnedNodes.ts";
import type { StyleClass } from "../documentStyles/StyleClass.ts";
import type { CharValue, LevelValue, ParagraphValue } from "../styles/styleValues.ts";
import { AbstractNumberingLevel } from "./AbstractNumberingLevel.ts";
import type { Numbering } from "./Numbering.ts";

/**
 * The look of a list, level by level. Several lists can share it. It may also only name a list style (`numStyleLink`);
 * then the look of that style's list is meant.
 */
@registerNodeType
export class AbstractNumbering extends BasedNode {
  static override _typeName: string | undefined = "AbstractNumbering";

  #isCyclic = false;

  @field @holds("number") accessor abstractNumId!: number;
  @field @holds("string") accessor multiLevelType: string | undefined;
  @field @holds("string") accessor name: string | undefined;
  /** The id of the list style that this is the look of. */
  @field @holds("string") accessor styleLink: string | undefined;
  @field @holds("string") accessor numStyleLink: string | undefined;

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
  /** The list that the style belongs to. */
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

  /** The level at which paragraphs of a style stand. */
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
   * Asks this definition and then those that it leads to, each once: files may have definitions that lead in circles.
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

  /** Once, as every paragraph of the list asks. */
  #reportCycle(): undefined {
    if (this.#isCyclic) return;
    this.#isCyclic = true;
    const { abstractNumId, numStyleLink } = this;
    logger.warn("Cycle dependency reading styles class", "model", { additional: { abstractNumId, numStyleLink } });
  }
}
