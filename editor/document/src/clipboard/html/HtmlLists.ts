import { cssLength, type Declarations, type StyleSheets, unquote } from "@zorvy/editor-shared/css";
import { clamp } from "@zorvy/utils";
import type { Snapshot } from "@zorvy/zizove";
import { LEVEL_COUNT, levelsOf, listDefinitions } from "../../lists/listDefinitions.ts";
import { writable } from "../../typing/typeText.ts";
import { listStyles, listTypes, modelNameOf, suffixes, wordFormats } from "./clipboardHtml.ts";
import { boundedLength, fontOf } from "./readFormatting.ts";

/** The list and the level of an item. */
export interface ListPlace {
  readonly numId: number;
  readonly ilvl: number;
}

/** Collects the lists of a page: those that are elements, and those of word processors, which only paragraphs name. */
export class HtmlLists {
  readonly lists: Record<number, Snapshot> = {};
  /** What the elements have said of the levels of each list. */
  readonly #stated = new Map<string, string>();
  readonly #wordLists = new Map<string, number>();
  #lastId = 0;

  constructor(private readonly sheets: StyleSheets) {}

  /** A list in another one is a level of that, unless that level looks different already. */
  open(element: Element, css: Declarations, outer: ListPlace | undefined): ListPlace {
    const mode = element.localName === "ol" ? "numbered" : "bullet";
    const ilvl = outer ? Math.min(outer.ilvl + 1, LEVEL_COUNT - 1) : 0;
    const level = levelsOf(listDefinitions[mode][0])[ilvl];
    if (mode === "numbered") {
      // Some programs say it of the items only.
      const item = [...element.children].find(({ localName }) => localName === "li");
      const said = css.get("list-style-type") ?? (item && this.sheets.declarationsOf(item).get("list-style-type"));
      const style = said?.replace("latin", "alpha");
      level.numFmt.val =
        modelNameOf(listStyles, style) ?? modelNameOf(listTypes, element.getAttribute("type")) ?? "decimal";
      level.start = startOf(element.getAttribute("start"));
    }
    const look = JSON.stringify(level);
    const fits = outer && (this.#stated.get(`${outer.numId} ${ilvl}`) ?? look) === look;
    const numId = fits ? outer.numId : this.#add(levelsOf(listDefinitions[mode][0]));
    this.#stated.set(`${numId} ${ilvl}`, look);
    this.lists[numId]![ilvl] = level;
    return { numId, ilvl };
  }

  /**
   * The place that a word processor's paragraph names. An item of a list element, which has a place there, may name one
   * that the page says nothing more of.
   */
  placeOf(css: Declarations, outer?: ListPlace): ListPlace | undefined {
    const [, name, level, instance] = /\b(l\d+)\s+level(\d)(.*)/i.exec(css.get("mso-list") ?? "") ?? [];
    const id = name?.toLowerCase();
    if (!id || (outer && !this.sheets.listLevels.has(`${id}:level${level}`))) return undefined;
    const key = id + instance;
    if (!this.#wordLists.has(key)) {
      const levels = this.#levelsOf(id);
      // There, the element may say what the list goes on from.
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
      const rFonts = fontOf(rule?.get("font-family"));
      const suff = modelNameOf(suffixes, rule?.get("mso-level-suffix"));
      const indent = (property: string) => boundedLength(cssLength(rule?.get(property)));
      const { ind } = level.pPr;
      Object.assign(level, {
        numFmt: { val: modelNameOf(wordFormats, rule?.get("mso-level-number-format")) ?? "decimal" },
        lvlText: { val: writable(unquote(rule?.get("mso-level-text") ?? `%${number}.`)).slice(0, 255) },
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
