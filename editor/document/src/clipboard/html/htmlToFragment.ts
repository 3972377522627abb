/*
 * Turns an HTML string into a `Fragment`: blocks, list definitions, image addresses and hints on
 * how to insert them. The parsed page is walked in document order with an explicit stack, and each
 * element derives the context for its children from that of its parent. Text and inline content go
 * to one shared `ContentBuilder`, while `context.blocks` determines where paragraphs and tables
 * end up. Block elements end the current paragraph when they are entered and, through functions on
 * the same stack, again after their last descendant. Tables collect their cells in the context and
 * are built on exit. The text of a note is converted by a second converter that uses the same
 * `HtmlLists`, so that list ids stay unique.
 */
import { cssLength, type Declarations, StyleSheets } from "@zorvy/editor-shared/css";
import { readHref } from "@zorvy/editor-shared/links";
import { NoteNode, NotesNode, type Snapshot, TreePictureIdentity, UnsupportedRunChildIdentity } from "@zorvy/zizove";
import { ensureOwnProps, type Fragment, isParagraph, newParagraph } from "../Fragment.ts";
import { buildTable, type HtmlCell } from "./buildTable.ts";
import { ContentBuilder, type ContentContext } from "./ContentBuilder.ts";
import {
  CUSTOM_MARK_ATTRIBUTE,
  LAST_MARK_ATTRIBUTE,
  MISSING_OBJECT_ATTRIBUTE,
  NOTE_KIND_ATTRIBUTE,
  NOTE_TEXT_ATTRIBUTE,
  WHOLE_ROWS_ATTRIBUTE,
} from "./clipboardHtml.ts";
import { HtmlLists, type ListPosition } from "./HtmlLists.ts";
import { readPicture, readSection } from "./readDataAttributes.ts";
import {
  limitLength,
  readCellProperties,
  readParagraphProperties,
  readRunProperties,
  readSidePadding,
} from "./readFormatting.ts";

const hiddenTags = /^(script|style|title|template|noscript|iframe|object|embed|svg|canvas|audio|video|select|xml)$/;
/**
 * These elements separate paragraphs, and all others are treated as inline. `col` and `colgroup`
 * are not included, because they only supply widths.
 */
const blockTags =
  /^(p|div|h[1-6]|pre|blockquote|[uod]l|li|d[td]|table|caption|t(head|body|foot|[rdh])|hr|center|address|section|article|aside|header|footer|main|nav|figure|figcaption|form|fieldset|details|summary)$/;

/** The cells of more deeply nested tables become normal paragraphs. */
const MAX_TABLE_DEPTH = 12;

/** What an element passes on to its children. */
interface Context extends ContentContext {
  /**
   * The declarations found for the element itself, replaced at each level. What children inherit
   * is in `pPr` and `rPr` instead.
   */
  readonly css: Declarations;
  readonly keepsSpaces?: boolean;
  /**
   * Each line break in the text then ends a paragraph.
   */
  readonly keepsLines?: boolean;
  /** Whether its non-breaking spaces represent normal ones. */
  readonly isSpaceRun?: boolean;
  /** Whether it is in a spreadsheet cell that contains a number, which must not be divided into lines. */
  readonly isNumber?: boolean;
  /**
   * The innermost open list. It is cleared inside tables, so a list in a cell doesn't become a
   * level of the list around the table.
   */
  readonly list?: ListPosition;
  /**
   * Set between a table and its cells, but not within a cell, so content there can't add rows or
   * columns to the outer table.
   */
  readonly table?: { readonly rows: HtmlCell[][]; readonly widths: (number | undefined)[] };
  readonly tableDepth: number;
}

/**
 * Converts HTML from any source. It is parsed without being displayed, so it neither runs scripts nor loads resources.
 */
export function htmlToFragment(html: string): Fragment {
  return new HtmlConverter(parse(html)).convert();
}

const parse = (html: string) => new DOMParser().parseFromString(html, "text/html");

/**
 * Meant for a single `convert` call, since the builder, images and flags keep their state.
 */
class HtmlConverter {
  readonly #sheets: StyleSheets;
  readonly #lists: HtmlLists;
  readonly #builder = new ContentBuilder();
  readonly #images: Record<string, string> = {};
  #imageCount = 0;
  #isIncomplete = false;

  /**
   * `noteKind` is set for the text of a note, which contains its own mark but no other notes. `lists` are those of the
   * page that contains the note.
   */
  constructor(
    private readonly page: Document,
    private readonly noteKind?: "footnote" | "endnote",
    lists?: HtmlLists,
  ) {
    this.#sheets = new StyleSheets(page);
    // A note has its own style sheets for its elements, but the shared lists still look up level
    // definitions in those of the outer page.
    this.#lists = lists ?? new HtmlLists(this.#sheets);
  }

  convert(): Fragment {
    const blocks: Snapshot[] = [];
    // Not recursive, because the elements may be nested to any depth.
    const steps: (readonly [Node, Context] | (() => void))[] = [
      [this.page.body, { blocks, pPr: {}, rPr: {}, css: new Map(), tableDepth: 0 }],
    ];
    for (let step = steps.pop(); step; step = steps.pop()) {
      if (typeof step === "function") step();
      else if (step[0] instanceof Text) this.#processTextNode(step[0].data, step[1]);
      else if (step[0] instanceof Element) {
        // The exit functions are pushed before the children and therefore run after all
        // descendants. If an element registers two, the later one runs first.
        const inner = this.#enter(step[0] as HTMLElement, step[1], (exit) => steps.push(exit));
        // Pushed from last to first, so that the first child is taken from the stack next. An
        // `inner` of `undefined` skips the whole subtree.
        for (let child = inner && step[0].lastChild; child; child = child.previousSibling) steps.push([child, inner!]);
      }
    }
    this.#builder.endParagraph();
    const lastMark = this.page.querySelector(`[${LAST_MARK_ATTRIBUTE}]`)?.getAttribute(LAST_MARK_ATTRIBUTE);
    // A copied last mark needs an empty paragraph after it. One is also added if the content is
    // empty or ends with a table, so the last block is a paragraph from here on.
    if (lastMark === "true" || !isParagraph(blocks.at(-1))) blocks.push(newParagraph());
    const rows = this.page.querySelector("table")?.getAttribute(WHOLE_ROWS_ATTRIBUTE);
    const { styleId, numPr } = ensureOwnProps(blocks.at(-1)!, "pPr");
    // The last paragraph can merge into the target's text if it is empty, or if it is the only one
    // and has neither style nor numbering. For example, `<b>a</b>` qualifies, but the last of two
    // paragraphs with text doesn't.
    const inlineLastParagraph = !blocks.at(-1)!.children.length || (blocks.length === 1 && !styleId && !numPr);
    return {
      blocks,
      inlineLastParagraph,
      staysApart: !lastMark && !inlineLastParagraph && blocks.length > 1,
      wholeRows: rows === "some" || rows === "all" ? rows : undefined,
      lists: this.#lists.lists,
      images: this.#images,
      isIncomplete: this.#isIncomplete || this.page.querySelector(`[${MISSING_OBJECT_ATTRIBUTE}]`) !== null,
    };
  }

  #processTextNode(text: string, context: Context): void {
    const builder = this.#builder;
    for (const [index, line] of (context.keepsLines ? text.split(/\r\n|[\r\n]/) : [text]).entries()) {
      if (index) {
        // Without this, an empty line would have no paragraph to end. "a\n\nb" must result in a,
        // an empty paragraph and b.
        builder.ensureParagraph(context);
        builder.endParagraph();
      }
      // `\s` also matches non-breaking spaces, so each becomes a normal space and none are
      // collapsed.
      if (context.isSpaceRun) builder.insertText(line.replace(/\s/g, " "), context);
      else if (context.keepsSpaces) builder.insertText(line.replace(/\r\n|[\r\n]/g, " "), context);
      else builder.insertCollapsed(context.isNumber ? keepUnitOnLine(line) : line, context);
    }
  }

  /** Returns the context for the children of an element, or `undefined` to skip them. */
  #enter(element: HTMLElement, outer: Context, onExit: (exit: () => void) => void): Context | undefined {
    const tag = element.localName.toLowerCase();
    if (hiddenTags.test(tag) || element.hasAttribute("hidden")) return undefined;
    const css = this.#sheets.declarationsOf(element);
    // Word processors put the visible label of a list item into an element with this value. It
    // would otherwise appear in the text next to the label of the converted list.
    if (css.get("display") === "none" || /^ignore$/i.test(css.get("mso-list") ?? "")) return undefined;
    const isBlock = blockTags.test(tag);
    const context = {
      ...outer,
      ...whiteSpaceMode(element, css),
      css,
      rPr: readRunProperties(element, css, outer.rPr, isBlock || tag === "body"),
    };
    // A `br` is excluded because it inserts its page break as a character below. Without a
    // context, the break applies to the block that follows instead of the current position in the
    // text.
    if (isPageBreak(css) && tag !== "br") this.#builder.breakPage(isBlock ? undefined : context);
    if (isBlock) return this.#enterBlock(element, context, outer, onExit);
    const tabs = Number.parseInt(css.get("mso-tab-count") ?? "", 10);
    if (tag === "br") this.#builder.insertBreak(isPageBreak(css) ? "page" : undefined, context);
    else if (tag === "img") this.#processImage(element, context);
    else if (element.hasAttribute(NOTE_KIND_ATTRIBUTE)) this.#processNote(element, context);
    else if (tag === "col" || (tag === "colgroup" && !element.childElementCount))
      outer.table?.widths.push(...Array(Math.min(spanOf(element, "span") || 1, 63)).fill(widthOf(element, css)));
    else if (tabs > 0) this.#builder.insertText("\t".repeat(Math.min(tabs, 20)), context);
    // Word processors represent an empty paragraph like this.
    else if (tag === "o:p" && element.textContent === "\u00a0") this.#builder.ensureParagraph(context);
    else return tag === "a" ? withLink(element, context, outer) : context;
    // The elements handled above are complete, so their children are not visited.
    return undefined;
  }

  #enterBlock(element: HTMLElement, context: Context, outer: Context, onExit: (exit: () => void) => void): Context {
    const { localName: tag } = element;
    const { css, blocks, table, list, tableDepth } = context;
    const inner = { ...context, pPr: readParagraphProperties(element, css, outer.pPr) };
    const section = readSection(element);
    this.#builder.endParagraph();
    // For a table, this runs after the function that appends it. The last block is then the table
    // and gets no section.
    onExit(() => {
      this.#builder.endParagraph();
      if (section && isParagraph(blocks.at(-1))) blocks.at(-1)!.section = section;
    });
    if (tag === "ul" || tag === "ol") return { ...inner, list: this.#lists.open(element, css, list) };
    if (tag === "table") {
      // If the nesting is too deep, `table` is undefined, so rows and cells are treated like any
      // other block and their paragraphs go into the surrounding `blocks`.
      const own = tableDepth < MAX_TABLE_DEPTH ? { rows: [] as HtmlCell[][], widths: [] } : undefined;
      // Appended on exit, when all cells are filled. The text of a `caption` thus comes before the
      // table. A table without any cell is dropped.
      onExit(() => own?.rows.some(({ length }) => length) && blocks.push(buildTable(own.rows, own.widths)));
      return { ...inner, table: own, tableDepth: tableDepth + 1, list: undefined, item: undefined };
    }
    if (tag === "tr") table?.rows.push([]);
    if ((tag === "td" || tag === "th") && table?.rows.length) {
      const [colSpan, rowSpan] = [spanOf(element, "colspan"), spanOf(element, "rowspan")];
      const cell = {
        blocks: [],
        colSpan,
        rowSpan,
        width: widthOf(element, css),
        padding: readSidePadding(element, css),
        tcPr: readCellProperties(element, css, outer.css),
      };
      // The cell is added while still empty. Its descendants fill the same `blocks` array.
      table.rows.at(-1)!.push(cell);
      return { ...inner, blocks: cell.blocks, table: undefined, isNumber: element.hasAttribute("sdval") };
    }
    // A single copied item has no list element around it.
    const listed = tag === "li" ? (list ?? this.#lists.open(element, css, undefined)) : undefined;
    // A word processor's reference takes precedence over the list element, and it also turns
    // blocks other than `li` into items.
    const position = this.#lists.placeOf(css, listed) ?? listed;
    // Descendants share this `item` object, so a change to `hasLabel` applies to all paragraphs of
    // the item.
    return position ? { ...inner, item: { place: position, isBold: context.rPr.b, hasLabel: false } } : inner;
  }

  /** Inserts a note reference with its note or, within a note, its mark. */
  #processNote(element: HTMLElement, context: Context): void {
    const kind = element.getAttribute(NOTE_KIND_ATTRIBUTE);
    const insert = (leaf: Snapshot) =>
      this.#builder.insert({ _typeName: UnsupportedRunChildIdentity._typeName, ...leaf }, context);
    // Within a note, only its own mark is inserted. References to other notes are skipped.
    if (this.noteKind) {
      if (kind === "mark") insert({ unsupported: { __type: "w:CT_Empty", __tag: `${this.noteKind}Ref` } });
    } else if (kind === "footnote" || kind === "endnote") {
      const page = parse(element.getAttribute(NOTE_TEXT_ATTRIBUTE) ?? "");
      const { blocks, isIncomplete } = new HtmlConverter(page, kind, this.#lists).convert();
      const customMarkFollows = element.hasAttribute(CUSTOM_MARK_ATTRIBUTE) || undefined;
      this.#isIncomplete ||= isIncomplete ?? false;
      insert({
        unsupported: { __type: "w:CT_FtnEdnRef", __tag: `${kind}Reference`, customMarkFollows },
        ownNote: { _typeName: NotesNode._typeName, children: [{ _typeName: NoteNode._typeName, children: blocks }] },
      });
    }
  }

  #processImage(image: HTMLElement, context: Context): void {
    const address = image.getAttribute("src")?.trim();
    if (!address) return;
    // Pictures in notes and addresses of other kinds, such as local files, are left out and
    // reported. An image without an address is ignored silently.
    if (this.noteKind || !/^(https?:\/\/|data:image\/)/i.test(address)) {
      this.#isIncomplete = true;
      return;
    }
    const embed = String(++this.#imageCount);
    this.#images[embed] = address;
    this.#builder.insert(
      { _typeName: TreePictureIdentity._typeName, embed, ...readPicture(image, context.css) },
      context,
    );
  }
}

/** Uses non-breaking spaces between a number and its unit or sign. Dates can still be divided. */
function keepUnitOnLine(text: string): string {
  // "2,00 ₽" matches the first alternative and "$ 1" the second. In "31 мая 2026 г.", only the
  // space before "г." matches, since the others have digits on both sides.
  return text.replace(/(?<=\d)\s+(?=\S\D*$)|(?<=^\D*\S)\s+(?=\d)/g, "\u00a0");
}

/** Returns how an element treats white space. */
function whiteSpaceMode(element: Element, css: Declarations): Partial<Context> {
  // Properties missing from the result are inherited from the outer element, because the caller
  // spreads it over the outer context.
  if (css.get("mso-spacerun") === "yes" || element.classList.contains("Apple-converted-space"))
    return { isSpaceRun: true };
  const value = css.get("white-space") ?? css.get("white-space-collapse") ?? "";
  if (element.localName === "pre" || value === "pre" || value === "pre-wrap")
    return { keepsSpaces: true, keepsLines: true };
  if (value === "pre-line") return { keepsSpaces: false, keepsLines: true };
  if (value === "normal" || value === "break-spaces") return { keepsSpaces: false, keepsLines: false };
  if (value === "nowrap") return { keepsLines: false };
  if (value.startsWith("preserve")) return { keepsSpaces: true };
  return value.startsWith("collapse") ? { keepsSpaces: false } : {};
}

/** A link to a script or a file becomes plain text. */
function withLink(element: Element, context: Context, outer: Context): Context {
  // Only names of up to 40 letters, digits, underscores and hyphens become internal links.
  const anchor = /^#([\p{L}\w-]{1,40})$/u.exec(element.getAttribute("href")?.trim() ?? "")?.[1];
  if (anchor) return { ...context, link: { anchor } };
  const link = readHref(element);
  if (link) return { ...context, link: { link } };
  // Takes the character style of the parent, so that none remains from the element that is no
  // longer a link.
  return { ...context, rPr: { ...context.rPr, styleId: outer.rPr.styleId } };
}

/**
 * Some word processors represent page breaks by empty inline elements, but web pages use these for icons, so they are
 * ignored.
 */
function isPageBreak(css: Declarations): boolean {
  return css.get("page-break-before") === "always" || css.get("break-before") === "page";
}

/**
 * Missing, invalid and negative values become 1. 0 is kept, because as a `rowspan` it means up to
 * the end of the table.
 */
function spanOf(element: Element, name: string): number {
  const span = Number.parseInt(element.getAttribute(name) ?? "", 10);
  return span >= 0 ? span : 1;
}

function widthOf(element: Element, css: Declarations): number | undefined {
  // The style takes precedence over the attribute. A width of 0 counts as unknown, so that
  // `buildTable` derives it from other cells if possible.
  const width = limitLength(cssLength(css.get("width")) ?? cssLength(element.getAttribute("width")));
  return width && width > 0 ? width : undefined;
}
