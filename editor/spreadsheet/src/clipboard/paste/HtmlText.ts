import { FORMAT_COLOR_ATTRIBUTE, ITEM_LABEL_ATTRIBUTE } from "@zorvy/editor-shared/clipboard";
import { type CssFontProperties, readFontProperties, type StyleSheets } from "@zorvy/editor-shared/css";
import { readHref } from "@zorvy/editor-shared/links";
import { defaultFontSize, pointsToPixels } from "@zorvy/graphics";

/** Text in one font. Equal fonts are the same object. */
export interface HtmlRun {
  readonly text: string;
  readonly font: CssFontProperties;
  /** The address of the first link in the text. */
  readonly link?: string;
}

const isHidden = /^(script|style|template|noscript|title|head|comment|object|iframe|svg|math|select|textarea)$/;
const isBlock =
  /^(address|article|aside|blockquote|center|dd|div|dl|dt|fieldset|figcaption|figure|footer|form|h[1-6]|header|hr|li|main|nav|ol|p|pre|section|table|tr|ul)$/;
/** A placeholder for line breaks in the HTML source, which are displayed as spaces. */
const SOFT_BREAK = "\ue000";

/** A list that is being read. */
interface OpenList {
  /** The number of the last item. */
  count: number;
  /** Returns the marker at the start of an item. */
  readonly markerOf: (count: number) => string;
}

/** Reads the text of HTML line by line. */
export class HtmlText {
  readonly #fonts = new Map<CssFontProperties, Map<string, CssFontProperties>>();

  constructor(private readonly css: StyleSheets) {}

  /** Returns the font of an element that inherits another font. */
  fontOf(element: Element, inherited: CssFontProperties): CssFontProperties {
    if (element.hasAttribute(FORMAT_COLOR_ATTRIBUTE)) return inherited;
    const said = ["class", "style", "face", "size", "color"].map((name) => element.getAttribute(name) ?? "");
    const key = [element.localName, ...said].join("|");
    let known = this.#fonts.get(inherited);
    if (!known) this.#fonts.set(inherited, (known = new Map()));
    let font = known.get(key);
    if (!font) {
      const em = inherited.size ?? pointsToPixels(defaultFontSize);
      const merged = { ...inherited, ...readFontProperties(element, this.css.declarationsOf(element), em) };
      const isSame = Object.entries(merged).every(([name, value]) => inherited[name as "size"] === value);
      known.set(key, (font = isSame ? inherited : merged));
    }
    return font;
  }

  /** Returns the runs of each line. Calls `onTable` for each table, with the lines before it. */
  linesOf(
    element: Element,
    font: CssFontProperties,
    onTable?: (table: Element, lines: HtmlRun[][]) => void,
  ): HtmlRun[][] {
    let lines: HtmlRun[][] = [[]];
    /** The marker of the current list item. Text in nested blocks continues on its line. */
    let marker: HtmlRun | undefined;
    const isBehindMarker = () => marker !== undefined && lines.at(-1)!.at(-1) === marker;
    const breakLine = () => lines.at(-1)!.length && !isBehindMarker() && lines.push([]);
    const read = (parent: Element, font: CssFontProperties, isPlain: boolean, link?: string, list?: OpenList) => {
      for (const node of parent.childNodes) {
        if (node.nodeType === Node.TEXT_NODE) {
          const text = node.nodeValue ?? "";
          if (isPlain) {
            const [first = "", ...rest] = text.split(/\r?\n/);
            if (first) lines.at(-1)!.push({ text: first, font, link });
            for (const line of rest) lines.push(line ? [{ text: line, font, link }] : []);
          } else if (text && !(isBehindMarker() && !text.trim()))
            lines.at(-1)!.push({ text: text.replace(/[ \t]*[\r\n]\s*/g, SOFT_BREAK), font, link });
          continue;
        }
        if (node.nodeType !== Node.ELEMENT_NODE) continue;
        const child = node as Element;
        const { localName: tag } = child;
        if (isHidden.test(tag)) continue;
        if (tag === "br") {
          const isWithinCell = this.css.declarationsOf(child).get("mso-data-placement") === "same-cell";
          if (isWithinCell) lines.at(-1)!.push({ text: "\n", font, link });
          else lines.push([]);
          continue;
        }
        if (tag === "table" && onTable) {
          onTable(child, lines.map(joinRuns));
          lines = [[]];
          continue;
        }
        const own = this.fontOf(child, font);
        if (tag === "li") marker = undefined;
        if (isBlock.test(tag)) breakLine();
        if (tag === "li" && list) {
          const counted = list.markerOf(++list.count);
          marker = { text: `\t${child.getAttribute(ITEM_LABEL_ATTRIBUTE) ?? counted} `, font: own };
          lines.at(-1)!.push(marker);
        }
        const leadsTo = tag === "a" ? readHref(child) : link;
        read(child, own, isPlain || tag === "pre", leadsTo, openList(child) ?? list);
        if (tag === "li") marker = undefined;
        if (isBlock.test(tag)) breakLine();
        // Only cells of nested tables get here. They are joined to the text of the outer cell.
        else if (tag === "td" || tag === "th") lines.at(-1)!.push({ text: " ", font });
      }
    };
    read(element, font, false);
    return lines.map(joinRuns);
  }
}

function openList(element: Element): OpenList | undefined {
  if (element.localName === "ul") return { count: 0, markerOf: () => "•" };
  if (element.localName !== "ol") return undefined;
  const start = Number.parseInt(element.getAttribute("start") ?? "", 10);
  const type = element.getAttribute("type") ?? "";
  const isLetter = (count: number) => /^a$/i.test(type) && count >= 1 && count <= 26;
  return {
    count: Number.isNaN(start) ? 0 : start - 1,
    markerOf: (count) => `${isLetter(count) ? String.fromCharCode(type.charCodeAt(0) + count - 1) : count}.`,
  };
}

/** Replaces line breaks of the HTML source with spaces between words, and removes them at the ends of a line. */
function joinRuns(line: readonly HtmlRun[]): HtmlRun[] {
  const runs: HtmlRun[] = [];
  const text = line.map(({ text }) => text).join("");
  const [from, to] = [
    /^[\ue000\s]*\ue000/.exec(text)?.[0].length ?? 0,
    text.length - (/\ue000[\ue000\s]*$/.exec(text)?.[0].length ?? 0),
  ];
  let at = 0;
  for (const run of line) {
    const kept = run.text.slice(Math.max(from - at, 0), Math.max(to - at, 0)).replace(/\ue000+/g, " ");
    at += run.text.length;
    const last = runs.at(-1);
    const link = kept.trim() ? run.link : undefined;
    if (!kept) continue;
    if (last?.font === run.font) runs[runs.length - 1] = { ...last, text: last.text + kept, link: last.link ?? link };
    else runs.push({ text: kept, font: run.font, link });
  }
  return runs;
}
