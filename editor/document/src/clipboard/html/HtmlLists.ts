import { cssLength, type Declarations, type StyleSheets, unquoteCss } from "@zorvy/editor-shared/css";
import { clamp } from "@zorvy/utils";
import type { Snapshot } from "@zorvy/zizove";
import { LEVEL_COUNT, levelsOf, listDefinitions } from "../../lists/listDefinitions.ts";
import { removeInvalidCharacters } from "../../typing/typeText.ts";
import { htmlNumberFormats, listStyles, listTypes, modelNameOf, suffixes } from "./clipboardHtml.ts";
import { limitLength, parseFont } from "./readFormatting.ts";

/** The list and level of an item. */
export interface ListPosition {
  readonly numId: number;
  readonly ilvl: number;
}

/**
 * Collects the lists of a web page: HTML list elements, and the lists of word processors, which are only referred to by
 * their paragraphs.
 */
export class HtmlLists {
  readonly lists: Record<number, Snapshot> = {};
  /** The properties that list elements have defined for each level. */
  readonly #stated = new Map<string, string>();
  readonly #wordLists = new Map<string, number>();
  #lastId = 0;

  constructor(private readonly sheets: StyleSheets) {}

  /**
   * Begins a list element. A nested list becomes a level of the outer one, unless that level is already defined
   * differently.
   */
  open(element: Element, css: Declarations, outer: ListPosition | undefined): ListPosition {
    const mode = element.localName === "ol" ? "numbered" : "bullet";
    const ilvl = outer ? Math.min(outer.ilvl + 1, LEVEL_COUNT - 1) : 0;
    const level = levelsOf(listDefinitions[mode][0])[ilvl];
    if (mode === "numbered") {
      // Some applications define the list style only for the items.
      const item = [...element.children].find(({ localName }) => localName === "li");
      const said = css.get("list-style-type") ?? (item && this.sheets.declarationsOf(item).get("list-style-type"));
      const style = said?.replace("latin", "alpha");
      level.numFmt.val =
        modelNameOf(listStyles, style) ?? modelNameOf(listTypes, element.getAttribute("type")) ?? "decimal";
      level.start = startOf(element.getAttribute("start"));
    }
    const formatting = JSON.stringify(level);
    const fits = outer && (this.#stated.get(`${outer.numId} ${ilvl}`) ?? formatting) === formatting;
    const numId = fits ? outer.numId : this.#add(levelsOf(listDefinitions[mode][0]));
    this.#stated.set(`${numId} ${ilvl}`, formatting);
    this.lists[numId]![ilvl] = level;
    return { numId, ilvl };
  }

  /**
   * Returns the list and level that a paragraph from a word processor refers to. An item of a list element (`outer`)
   * can also refer to a list without a definition, which is ignored.
   */
  placeOf(css: Declarations, outer?: ListPosition): ListPosition | undefined {
    const [, name, level, instance] = /\b(l\d+)\s+level(\d)(.*)/i.exec(css.get("mso-list") ?? "") ?? [];
    const id = name?.toLowerCase();
    if (!id || (outer && !this.sheets.listLevels.has(`${id}:level${level}`))) return undefined;
    const key = id + instance;
    if (!this.#wordLists.has(key)) {
      const levels = this.#levelsOf(id);
      // The start number of the list element applies unless the word processor's list defines one.
      const isCounted = outer?.ilvl === 0 && !this.sheets.listLevels.get(`${id}:level1`)?.has("mso-level-start-at");
      if (isCounted) levels[0].start = this.lists[outer.numId]![0].start;
      this.#wordLists.set(key, this.#add(levels));
    }
    return { numId: this.#wordLists.get(key)!, ilvl: Math.max(0, Number(level) - 1) };
  }

  #levelsOf(id: string): Snapshot {
    const levels = levelsOf(listDefinitions.numbered[0]);
    for (const level of Object.values(levels)) {
      const number = level.ilvl + 1;
      const rule = this.sheets.listLevels.get(`${id}:level${number}`);
      const rFonts = parseFont(rule?.get("font-family"));
      const suff = modelNameOf(suffixes, rule?.get("mso-level-suffix"));
      const indent = (property: string) => limitLength(cssLength(rule?.get(property)));
      const { ind } = level.pPr;
      Object.assign(level, {
        numFmt: { val: modelNameOf(htmlNumberFormats, rule?.get("mso-level-number-format")) ?? "decimal" },
        lvlText: {
          val: removeInvalidCharacters(unquoteCss(rule?.get("mso-level-text") ?? `%${number}.`)).slice(0, 255),
        },
        start: startOf(rule?.get("mso-level-start-at")),
        ...(rule?.get("mso-level-legal-format")?.toLowerCase() === "yes" && { isLgl: true }),
        ...(suff && { suff }),
        ...(rFonts && { rPr: { rFonts } }),
        pPr: {
          ind: {
            start: indent("margin-left") ?? ind.start,
            firstLineHanging: indent("text-indent") ?? ind.firstLineHanging,
          },
        },
      });
    }
    return levels;
  }

  #add(levels: Snapshot): number {
    this.lists[++this.#lastId] = levels;
    return this.#lastId;
  }
}

function startOf(text: string | null | undefined): number {
  const start = Number.parseInt(text ?? "", 10);
  return Number.isNaN(start) ? 1 : clamp(start, 0, 32_767);
}
