import { logger } from "@zorvy/signals";
import { assertIsDefined } from "@zorvy/utils";
import { field, hasType, reference, serialize } from "../../common/fields.ts";
import type { AbstractNumbering } from "../numbering/AbstractNumbering.ts";
import { InheritStyles, type StyleGroup } from "../styles/InheritStyles.ts";
import { mergeTabStops } from "../styles/mergeTabStops.ts";
import type { LayerSource } from "../styles/StyleLayer.ts";
import type { StyleRecord } from "../styles/StyleRecord.ts";
import type { DocGlobalStyles } from "./DocGlobalStyles.ts";

/** The type of content that a style applies to. */
export type StyleKind = "character" | "paragraph" | "table" | "numbering";

/**
 * A style of the document: its name, its position in lists of styles, and its formatting. Formatting that it doesn't
 * set is inherited from the style that it is based on.
 */
export abstract class StyleClass extends InheritStyles {
  static override get needs() {
    return [["styleId"]];
  }

  @reference accessor #styleId: string | undefined;
  #aliases: string[] = [];
  #isReading = false;
  #isCyclic = false;

  @field @hasType("string") accessor name: string | undefined;
  @field @hasType("boolean") accessor customStyle: boolean | undefined;
  /** Whether this is the default style of its kind. */
  @field @hasType("boolean") accessor default: boolean | undefined;
  @field @hasType("boolean") accessor autoRedefine: boolean | undefined;
  /**
   * The ids of related styles: the base style, the equivalent character or paragraph style, and the style of the next
   * paragraph.
   */
  @field @hasType("string") accessor basedOn: string | undefined;
  @field @hasType("string") accessor link: string | undefined;
  @field @hasType("string") accessor next: string | undefined;
  @field @hasType("boolean") accessor hidden: boolean | undefined;
  @field @hasType("boolean") accessor locked: boolean | undefined;
  @field @hasType("boolean") accessor semiHidden: boolean | undefined;
  @field @hasType("boolean") accessor unhideWhenUsed: boolean | undefined;
  @field @hasType("boolean") accessor qFormat: boolean | undefined;
  @field @hasType("number") accessor uiPriority: number | undefined;

  abstract accessor type: StyleKind;
  /** The formatting that the style sets. */
  abstract accessor ownStyles: StyleRecord;

  get hasStyleId(): boolean {
    return this.#styleId !== undefined;
  }

  @serialize
  @hasType("string")
  get styleId(): string {
    assertIsDefined(this.#styleId, `styleId is required for style class ${this.name}`);
    return this.#styleId;
  }
  set styleId(id: string) {
    this.#styleId = id;
    this.markChanged();
  }

  /** Alternative names of the style, separated by commas. */
  @serialize
  @hasType("string")
  get aliases(): string | undefined {
    return this.#aliases.length ? this.#aliases.join(",") : undefined;
  }
  set aliases(names: string | undefined) {
    for (const alias of [...this.#aliases]) this.removeAlias(alias);
    if (names) this.addAliases(names);
  }

  /** The name and the aliases in lowercase. */
  get names(): string[] {
    return [...(this.name ? [this.name] : []), ...this.#aliases].map((name) => name.toLowerCase());
  }

  addAliases(names: string): this {
    for (const name of names.split(",")) this.addAlias(name);
    return this;
  }

  /** Adds an alternative name, by which the document finds the style regardless of case. */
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

  /** Whether the style is in the gallery of recommended styles. */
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

  /** Returns the level that a list assigns to paragraphs of this style or of one of its base styles. */
  getLinkedNumberingLevel(list: AbstractNumbering): number | undefined {
    for (const style of this.#lineageToList()) {
      if (style.type !== "paragraph") break;
      const level = list.getLevelForParagraphStyle(style.styleId);
      if (level !== undefined) return level;
    }
    return undefined;
  }

  /** Paragraph properties that the style and its base styles set, without those of its list. */
  readonly withoutList: LayerSource = { getParagraphStyle: (path) => firstValueIn(this.#lineage(), path) };
  /**
   * Paragraph properties that take precedence over those of the list: all except the ones from base styles of the style
   * that refers to the list.
   */
  readonly overList: LayerSource = { getParagraphStyle: (path) => firstValueIn(this.#lineageToList(), path) };

  /** Returns the style and its base styles, each once. */
  #lineage(): StyleClass[] {
    const styles: StyleClass[] = [];
    for (let style: StyleClass | undefined = this; style && !styles.includes(style); style = style.basedOnStyle) {
      styles.push(style);
    }
    return styles;
  }

  /** Returns the style and its base styles up to the first one that refers to a list. */
  #lineageToList(): StyleClass[] {
    const styles = this.#lineage();
    const last = styles.findIndex(({ ownStyles }) => ownStyles.getOwnParagraphStyle("numPr.numId") !== undefined);
    return last < 0 ? styles : styles.slice(0, last + 1);
  }

  override lookUp(group: StyleGroup, path: string, mask?: number): any {
    // Files can contain styles that are based on each other.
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

/** Returns the value of a paragraph property from the first style that sets it. Tab stops of all styles are merged. */
function firstValueIn(styles: readonly StyleClass[], path: string): unknown {
  const records = styles.map(({ ownStyles }) => ownStyles);
  if (path === "tabs") return mergeTabStops(...records.reverse().map((record) => record.getOwnParagraphStyle(path)));
  return records.map((record) => record.getOwnParagraphStyle(path)).find((value) => value !== undefined);
}
