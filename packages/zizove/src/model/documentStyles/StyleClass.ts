import { logger } from "@zorvy/signals";
import { assertIsDefined } from "@zorvy/utils";
import { field, holds, reference, serialize } from "../../common/fields.ts";
import type { AbstractNumbering } from "../numbering/AbstractNumbering.ts";
import { InheritStyles, type StyleGroup } from "../styles/InheritStyles.ts";
import { mergeTabStops } from "../styles/mergeTabStops.ts";
import type { LayerSource } from "../styles/StyleLayer.ts";
import type { StyleRecord } from "../styles/StyleRecord.ts";
import type { DocGlobalStyles } from "./DocGlobalStyles.ts";

/** What a style is for. */
export type StyleKind = "character" | "paragraph" | "table" | "numbering";

/**
 * A style of the document: its name, how it shows in lists of styles, and its formatting. What that doesn't say comes
 * from the style that it is based on.
 */
export abstract class StyleClass extends InheritStyles {
  static override get needs() {
    return [["styleId"]];
  }

  @reference accessor #styleId: string | undefined;
  #aliases: string[] = [];
  #isReading = false;
  #isCyclic = false;

  @field @holds("string") accessor name: string | undefined;
  @field @holds("boolean") accessor customStyle: boolean | undefined;
  /** The style of everything of its kind that names none. */
  @field @holds("boolean") accessor default: boolean | undefined;
  @field @holds("boolean") accessor autoRedefine: boolean | undefined;
  /** The ids of other styles: the one this builds on, the one that means the same for text, the one that follows it. */
  @field @holds("string") accessor basedOn: string | undefined;
  @field @holds("string") accessor link: string | undefined;
  @field @holds("string") accessor next: string | undefined;
  @field @holds("boolean") accessor hidden: boolean | undefined;
  @field @holds("boolean") accessor locked: boolean | undefined;
  @field @holds("boolean") accessor semiHidden: boolean | undefined;
  @field @holds("boolean") accessor unhideWhenUsed: boolean | undefined;
  @field @holds("boolean") accessor qFormat: boolean | undefined;
  @field @holds("number") accessor uiPriority: number | undefined;

  abstract accessor type: StyleKind;
  /** The style's formatting. */
  abstract accessor ownStyles: StyleRecord;

  get hasStyleId(): boolean {
    return this.#styleId !== undefined;
  }

  @serialize
  @holds("string")
  get styleId(): string {
    assertIsDefined(this.#styleId, `styleId is required for style class ${this.name}`);
    return this.#styleId;
  }
  set styleId(id: string) {
    this.#styleId = id;
    this.markChanged();
  }

  /** Other names of the style, with commas between them. */
  @serialize
  @holds("string")
  get aliases(): string | undefined {
    return this.#aliases.length ? this.#aliases.join(",") : undefined;
  }
  set aliases(names: string | undefined) {
    for (const alias of [...this.#aliases]) this.removeAlias(alias);
    if (names) this.addAliases(names);
  }

  /** The name and the aliases as the document finds them, in small letters. */
  get names(): string[] {
    return [...(this.name ? [this.name] : []), ...this.#aliases].map((name) => name.toLowerCase());
  }

  addAliases(names: string): this {
    for (const name of names.split(",")) this.addAlias(name);
    return this;
  }

  /** Adds a name under which the document finds the style in any case of letters. */
  addAlias(alias: string): this {
    this.#aliases.push(alias);
    this.#registry?.stylesListAlias.set(alias.toLowerCase(), this.styleId);
    this.markChanged();
    return this;
  }

  removeAlias(alias: string): this {
    const key = alias.toLowerCase();
    const others = this.#aliases.filter((known) => known.toLowerCase() !== key);
    if (others.length === this.#aliases.length) return this;
    this.#aliases = others;
    this.#registry?.stylesListAlias.delete(key);
    this.markChanged();
    return this;
  }

  /** Whether the style is offered among the first. */
  get quick(): boolean {
    return this.qFormat === true;
  }

  get basedOnStyle(): StyleClass | undefined {
    return this.#registry?.getById(this.basedOn);
  }
  get linkStyle(): StyleClass | undefined {
    return this.#registry?.getById(this.link);
  }
  get nextStyle(): StyleClass | undefined {
    return this.#registry?.getById(this.next);
  }
  get #registry(): DocGlobalStyles | undefined {
    return this.hasRoot ? this.root.styles : undefined;
  }

  /** The level that a list has for paragraphs of this style, or of one that it builds on. */
  getLinkedNumberingLevel(list: AbstractNumbering): number | undefined {
    for (const style of this.#lineageToList()) {
      if (style.type !== "paragraph") break;
      const level = list.getLevelForParagraphStyle(style.styleId);
      if (level !== undefined) return level;
    }
    return undefined;
  }

  /** What the style and its bases say of paragraphs themselves, without what their list says. */
  readonly withoutList: LayerSource = { getParagraphStyle: (path) => statedBy(this.#lineage(), path) };
  /** Of that, what counts more than the style's list: all but what the bases of the style that names it say. */
  readonly overList: LayerSource = { getParagraphStyle: (path) => statedBy(this.#lineageToList(), path) };

  /** The style and those that it builds on, each once. */
  #lineage(): StyleClass[] {
    const styles: StyleClass[] = [];
    for (let style: StyleClass | undefined = this; style && !styles.includes(style); style = style.basedOnStyle) {
      styles.push(style);
    }
    return styles;
  }

  /**
   * The style and its bases up to the first that names a list, and so has left the one that its own base belongs to.
   */
  #lineageToList(): StyleClass[] {
    const styles = this.#lineage();
    const last = styles.findIndex(({ ownStyles }) => ownStyles.getOwnParagraphStyle("numPr.numId") !== undefined);
    return last < 0 ? styles : styles.slice(0, last + 1);
  }

  override lookUp(group: StyleGroup, path: string, mask?: number): any {
    // Files may have styles that are based on each other.
    if (this.#isReading) return this.#reportCycle();
    this.#isReading = true;
    try {
      const own = this.ownStyles.lookUp(group, path, mask);
      if (path === "tabs") return mergeTabStops(this.basedOnStyle?.lookUp(group, path, mask), own);
      return own ?? this.basedOnStyle?.lookUp(group, path, mask);
    } finally {
      this.#isReading = false;
    }
  }

  #reportCycle(): undefined {
    if (this.#isCyclic) return;
    this.#isCyclic = true;
    const { name, basedOn } = this;
    logger.warn("Cycle dependency reading styles class", "model", { additional: { name, basedOn } });
  }
}

/** What the first of some styles says of a paragraph's property; of tab stops, what they say together. */
function statedBy(styles: readonly StyleClass[], path: string): unknown {
  const records = styles.map(({ ownStyles }) => ownStyles);
  if (path === "tabs") return mergeTabStops(...records.reverse().map((record) => record.getOwnParagraphStyle(path)));
  return records.map((record) => record.getOwnParagraphStyle(path)).find((value) => value !== undefined);
}
