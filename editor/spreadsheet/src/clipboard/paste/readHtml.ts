import { htmlGeneratorOf, StyleSheets } from "@zorvy/editor-shared/css";
import type { Range } from "@zorvy/ranges";
import type { PastedCell, PastedTable } from "@zorvy/sheet-operations";
import { clamp } from "@zorvy/utils";
import { CELL_TEXT_ATTRIBUTE } from "../../cellEditor/RichTextInput.ts";
import { TABLE_CSS_ATTRIBUTE } from "../clipboardHtml.ts";
import { findHtmlPictures, type PictureAddress } from "./findHtmlPictures.ts";
import { HtmlCells } from "./HtmlCells.ts";
import { HtmlText } from "./HtmlText.ts";

/** The maximum `colspan` that browsers support. */
const MAX_COLSPAN = 1000;

interface HtmlContent extends PastedTable {
  readonly hasTable: boolean;
  /** Whether the content is text that was copied while a cell was edited. */
  readonly isCellText: boolean;
  /** The addresses of the pictures in cells. */
  readonly cellPictures: ReadonlyMap<PastedCell, string>;
  /** The pictures in text outside of tables. */
  readonly pictures: readonly PictureAddress[];
  readonly isIncomplete: boolean;
}

/**
 * Reads the tables in HTML, one below the other, with the lines of text between them. The HTML is parsed into a
 * separate document, in which no scripts run and nothing is downloaded.
 */
export function readHtml(html: string, date1904: boolean): HtmlContent {
  const page = new DOMParser().parseFromString(html, "text/html");
  const ownCss = page.querySelector(`table[${TABLE_CSS_ATTRIBUTE}]`)?.getAttribute(TABLE_CSS_ATTRIBUTE);
  if (ownCss && !page.querySelector("style")) {
    const style = page.createElement("style");
    style.textContent = ownCss;
    page.head.append(style);
  }
  // Tables from text documents contain paragraphs, and no exact values.
  const isExact = !!ownCss || (/(Libre|Open)Office/.test(htmlGeneratorOf(page)) && !page.querySelector("td p, th p"));
  const isCellText = page.querySelector(`[${CELL_TEXT_ATTRIBUTE}]`) !== null;
  const css = new StyleSheets(page);
  const text = new HtmlText(css);
  const cells = new HtmlCells(css, text, { isExact, isOwn: !!ownCss, isCellText, date1904 });
  const rows: PastedCell[][] = [];
  const merges: Range[] = [];
  let hasTable = false;
  const addLines = (lines: ReturnType<HtmlText["linesOf"]>) => {
    for (const line of lines) if (line.some(({ text }) => text.trim())) rows.push([cells.ofRuns(line)]);
  };
  const addTable = (table: Element) => {
    hasTable = true;
    const read = readTable(table, cells);
    for (const [top, left, bottom, right] of read.merges)
      merges.push([top + rows.length, left, bottom + rows.length, right]);
    for (const row of read.rows) rows.push(row);
  };
  const pictures = findHtmlPictures(page.body, css).filter(({ isInTable }) => !isInTable);
  const rest = text.linesOf(page.body, {}, (table, before) => {
    addLines(before);
    addTable(table);
  });
  addLines(rest);
  return {
    rows,
    merges,
    hasTable,
    isCellText,
    cellPictures: cells.pictures,
    pictures,
    isIncomplete: cells.hasOtherPictures,
  };
}

function readTable(table: Element, cells: HtmlCells): { rows: PastedCell[][]; merges: Range[] } {
  const lines = childrenOf(table, /^t(head|body|foot)$/).flatMap((section) => childrenOf(section, /^tr$/));
  const rows: PastedCell[][] = lines.map(() => []);
  const merges: Range[] = [];
  /** For each column, the number of further rows that a cell above covers. */
  const covered: number[] = [];
  for (const [row, line] of lines.entries()) {
    let col = 0;
    for (const element of childrenOf(line, /^t[dh]$/)) {
      while (covered[col]) col++;
      const span = (name: string, most: number) => {
        const count = Number.parseInt(element.getAttribute(name) ?? "1", 10);
        return clamp(count || (name === "rowspan" && count === 0 ? most : 1), 1, most);
      };
      const [down, across] = [span("rowspan", lines.length - row), span("colspan", MAX_COLSPAN)];
      const cell = cells.ofElement(element, line);
      for (let at = col; at < col + across; at++) {
        rows[row]![at] = at === col ? cell : { value: "", format: cell.format };
        covered[at] = Math.max(covered[at] ?? 0, down);
      }
      if (down > 1 || across > 1) merges.push([row, col, row + down - 1, col + across - 1]);
      col += across;
    }
    for (let at = 0; at < covered.length; at++) {
      rows[row]![at] ??= { value: "" };
      covered[at] = Math.max((covered[at] ?? 0) - 1, 0);
    }
  }
  return { rows, merges };
}

function childrenOf(parent: Element, tags: RegExp): Element[] {
  return [...parent.children].filter(({ localName }) => tags.test(localName));
}
