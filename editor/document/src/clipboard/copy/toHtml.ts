/*
 * Writes copied content as an HTML page with inline styles for other applications, plus data
 * attributes for details that HTML can't express. The content is split into sections, and one
 * writer turns their blocks into paragraphs, nested lists and tables, calling itself for cells and
 * notes. It shares a list sheet across all of them, which becomes the style element once every
 * block is written. Images first have only a key as their source. The returned function replaces
 * the keys by data URLs, so the document needn't be read again when these arrive.
 */
import { ITEM_LABEL_ATTRIBUTE } from "@zorvy/editor-shared/clipboard";
import { pointsToPixels } from "@zorvy/graphics";
import { SINGLE_LINE } from "@zorvy/mapper";
import { escapeXml, sum } from "@zorvy/utils";
import {
  AnchorDrawingNode,
  AnchorEndNode,
  type BorderStyle,
  BreakIdentity,
  CommentRangeIdentity,
  ComplexFieldHyperlinkIdentity,
  type DocumentNode,
  isDisplayedUnsupportedNode,
  isNumberInsideNote,
  isTextNodeBase,
  type ModelTreeNode,
  type ParagraphNode,
  PictureKind,
  readNoteReference,
  type SectionNode,
  type Snapshot,
  type TextNodeBase,
  type TreePictureNode,
  type UnsupportedRunChild,
  UnsupportedRunChildIdentity,
} from "@zorvy/zizove";
import { type ListMode, listModeOf } from "../../lists/listDefinitions.ts";
import { wrapModeOf } from "../../pictures/wrapping.ts";
import { effectiveParagraphProperties, effectiveRunProperties } from "../effectiveProperties.ts";
import { copySourceIdOf } from "../Fragment.ts";
import {
  alignments,
  borderStyles,
  CUSTOM_MARK_ATTRIBUTE,
  cellAlignments,
  cssNameOf,
  cssTabKinds,
  cssTabLeaders,
  distanceNames,
  LAST_MARK_ATTRIBUTE,
  lineStyles,
  listStyles,
  listTypes,
  MISSING_OBJECT_ATTRIBUTE,
  marginNames,
  NOTE_KIND_ATTRIBUTE,
  NOTE_TEXT_ATTRIBUTE,
  PAGE_BREAK_STYLE,
  STYLE_NAME_ATTRIBUTE,
  UNSTYLED_LINK_ATTRIBUTE,
  WHOLE_ROWS_ATTRIBUTE,
} from "../html/clipboardHtml.ts";
import {
  type CopiedBlock,
  type CopiedCell,
  type CopiedLeaf,
  type CopiedParagraph,
  type CopiedTable,
  includesLastMark,
  isOnlyText,
  noteContentOf,
  wholeRowsOf,
} from "./copyContentOf.ts";
import { displayedNumberAt, ListSheet } from "./ListSheet.ts";
import { cssDeclarations, cssPoints, dataAttributes, element, openingTag, type TagValues } from "./tags.ts";
import { leafTextOf } from "./toPlainText.ts";

/** Matches account and bank numbers. As numbers, LibreOffice would round them or remove leading zeros. */
const CODE = /^\s*(0\d{4,}|\d{16,})\s*$/;
/** The `sdnum` attribute that marks a cell as text for LibreOffice. */
const AS_TEXT = "1033;0;@";

/** Returns the key for the displayed part of a picture's image: the id of the image, with the crop if there is one. */
export function displayedImageKeyOf({ assetId = "", srcRect }: TreePictureNode): string {
  // The asset a7 with the crop values 10, 0, 5, 0 has the key "a7 10 0 5 0". The same image can
  // thus appear several times with different crops.
  return srcRect ? `${assetId} ${Object.values(srcRect).join(" ")}` : assetId;
}

/**
 * Returns a function that creates the HTML for other applications. Its argument contains the data URLs of the images by
 * their `displayedImageKeyOf`.
 */
export function toHtml(content: readonly CopiedBlock[]): (images: Readonly<Record<string, string>>) => string {
  const sections: CopiedBlock[][] = [[]];
  for (const block of content) {
    sections.at(-1)!.push(block);
    // A copied section break starts a new group even if nothing follows. The empty group isn't
    // written, but it makes the count 2, so that a single section copied with its break still gets
    // a div with its page setup.
    if ("hasMark" in block && block.hasMark && block.node.effectiveGlyphNode.isSectionSplitter()) sections.push([]);
  }
  // All sections share one writer, so that the list sheet covers them together.
  const writer = new HtmlWriter(isOnlyText(content), content.at(-1)!.node, includesLastMark(content));
  const parts = sections
    .filter(({ length }) => length)
    .map((blocks) => {
      const html = writer.blocks(blocks);
      return sections.length > 1
        ? element("div", sectionData(blocks[0]!.node.effectiveParent as SectionNode), html)
        : html;
    });
  // Read only after all parts are written, because writing the items fills the sheet.
  const sheet = writer.lists.toString();
  const head = `<meta charset="utf-8">${sheet && element("style", {}, sheet)}`;
  const page = `<html><head>${head}</head><body>${parts.join("")}</body></html>`;
  // The pattern relies on src being the first attribute, as in pictureData. Copied text can't
  // match, since its angle brackets are escaped. An unknown key gives an empty source.
  return (images) => page.replace(/<img src="([^"]*)"/g, (_, id: string) => `<img src="${images[id] ?? ""}"`);
}

class HtmlWriter {
  /**
   * Finished CSS by render style, so text with the same formatting is computed once.
   */
  readonly #runStyles = new Map<unknown, string>();

  /** With `isOnlyText`, the text isn't marked as a list item or heading. */
  constructor(
    private readonly isOnlyText: boolean,
    private readonly last: ModelTreeNode,
    private readonly takesLastMark: boolean,
    readonly lists = new ListSheet(),
  ) {}

  /**
   * Word processors store lists as flat paragraphs with levels, while HTML nests them. An item
   * therefore stays open until the next block shows whether a deeper list belongs inside it. For
   * items A, B, C at the levels 0, 1, 0 of one list, B opens a list within A, and C closes that
   * list and then A.
   */
  blocks(blocks: readonly CopiedBlock[]): string {
    let html = "";
    /** The open list elements, one for each level. Those without an id have no items and only represent their level. */
    const lists: { tag: string; id: unknown }[] = [];
    // Keeps the given number of outer levels and closes the others from the inside out.
    // Placeholder levels have no open item to close.
    const closeLists = (count: number) => {
      for (const { tag, id } of lists.splice(count).reverse()) html += `${id ? "</li>" : ""}</${tag}>`;
    };
    for (const block of blocks) {
      const mode = "rows" in block || this.isOnlyText ? undefined : listModeOf(block.node);
      if ("rows" in block || !mode) {
        closeLists(0);
        html += "rows" in block ? this.#table(block) : this.#paragraph(block, false);
        continue;
      }
      const [id, level = 0] = [block.node.numberingStyle, block.node.numberingLevel];
      // An item continues a list only if the same list is open at its level. Otherwise that level
      // is closed as well and opened anew.
      const goesOn = lists[level]?.id === id;
      closeLists(goesOn ? level + 1 : level);
      if (goesOn) html += "</li>";
      // Opens all levels that are missing. If the first item is at level 2, three elements are
      // opened, and the outer two are placeholders with the id false.
      while (lists.length <= level) {
        const tag = mode === "bullet" ? "ul" : "ol";
        html += openingTag(tag, tag === "ol" ? numbersOf(block.node, lists.length) : {});
        lists.push({ tag, id: lists.length === level && id });
      }
      const style = `${labelStyle(block.node, mode)};${this.lists.place(block.node)}`;
      // Numbered items also carry their label as text, for readers of the attribute that can't
      // rely on the counters. For bullets the value is false, so the attribute is omitted.
      const label = mode !== "bullet" && block.node.numberingNode?.value;
      html += openingTag("li", { style, [ITEM_LABEL_ATTRIBUTE]: label }) + this.#paragraph(block, true);
    }
    // Leaves no element open, so the result can be placed in a cell or section.
    closeLists(0);
    return html;
  }

  #paragraph({ node, leaves }: CopiedParagraph, isItem: boolean): string {
    // The outline levels 0 to 5 become h1 to h6, and higher ones are ordinary paragraphs.
    const { ind, spacing, jc, shd, tabs, outlineLvl } = effectiveParagraphProperties(node.effectiveStyles);
    const { pBdr: borders = {} } = node;
    const named = this.isOnlyText ? undefined : node.styles.ownStyles.paragraphStyleClass;
    // List items get no start indent or first-line indent here, because their position comes from
    // the list sheet. A line value of 1.5 times SINGLE_LINE gives 150%, while other line rules are
    // written in points.
    const style = cssDeclarations({
      "margin-top": cssPoints(spacing.before),
      "margin-bottom": cssPoints(spacing.after),
      "margin-left": marginBeside(borders.left, isItem ? 0 : ind.start),
      "margin-right": marginBeside(borders.right, ind.end),
      "text-indent": !isItem && ind.firstLineHanging && cssPoints(ind.firstLineHanging),
      "line-height":
        spacing.lineRule === "auto" ? `${Math.round((spacing.line / SINGLE_LINE) * 100)}%` : cssPoints(spacing.line),
      "text-align": cssNameOf(alignments, jc),
      "background-color": colorOf(shd.fill),
      "tab-stops": tabs?.flatMap(tabStop).join(" "),
      "white-space": "pre-wrap",
      ...paragraphBordersOf(borders),
    });
    // Links can't be nested in HTML, so only the outermost one is written. An inner link raises
    // the depth to 2, its end lowers it to 1, and only the end of the outer link reaches 0 and
    // writes the closing tag.
    let depth = 0;
    const inner = leaves.map((leaf) => {
      const { node } = leaf;
      if (ComplexFieldHyperlinkIdentity.is(node) && !depth++) {
        const link = node.getLink() ?? "";
        const anchor = node.getAnchor();
        // For a link within the document, the browser would add the address of the window, which contains session data.
        const isElsewhere = /^\s*[^\s#]/.test(link);
        // The anchor is appended only to links that lead elsewhere. Other links keep their element
        // but have no href.
        const href = isElsewhere && link + (anchor ? `#${anchor}` : "");
        return openingTag("a", { href, [UNSTYLED_LINK_ATTRIBUTE]: "true" });
      }
      // The end of a link whose start wasn't copied finds the depth 0 and is not written as a
      // closing tag.
      const endsLink = node instanceof AnchorEndNode && ComplexFieldHyperlinkIdentity.is(node.start);
      return endsLink && depth && !--depth ? "</a>" : this.#leaf(leaf);
    });
    // Closes a link whose end lies outside the copy.
    const html = inner.join("") + (depth ? "</a>" : "");
    // Browsers ignore a line break at the end of a block unless there is another one after it.
    return element(
      outlineLvl < 6 && !this.isOnlyText ? `h${outlineLvl + 1}` : "p",
      {
        style,
        [STYLE_NAME_ATTRIBUTE]: !named?.default && named?.name,
        [LAST_MARK_ATTRIBUTE]: node === this.last && String(this.takesLastMark),
      },
      /(^|<br>)$/.test(html) ? `${html}<br>` : html,
    );
  }

  #leaf(leaf: CopiedLeaf): string {
    const { node } = leaf;
    if (PictureKind.is(node)) return openingTag("img", pictureData(node as TreePictureNode));
    if (BreakIdentity.is(node)) return openingTag("br", { style: node.type === "page" && PAGE_BREAK_STYLE });
    if (UnsupportedRunChildIdentity.is(node)) {
      const note = this.#noteData(node);
      // Note references are written as empty spans with data. Other unsupported objects leave a
      // marker if they are visible.
      return note ? element("span", { style: this.#runStyle(node), ...note }, "") : missingObjectMarker(node);
    }
    const text = leafTextOf(leaf);
    // Nodes without text are mostly invisible, and for these the marker is an empty string.
    if (!text || !isTextNodeBase(node)) return missingObjectMarker(node);
    return element("span", { style: this.#runStyle(node) }, escapeXml(text));
  }

  #runStyle({ renderStyle, styles }: TextNodeBase | UnsupportedRunChild): string {
    if (!this.#runStyles.has(renderStyle)) this.#runStyles.set(renderStyle, runStyle(effectiveRunProperties(styles)));
    return this.#runStyles.get(renderStyle)!;
  }

  /**
   * Returns the data attributes for a note reference, or for the mark within a note. Returns `undefined` for other
   * nodes.
   */
  #noteData(node: UnsupportedRunChild): TagValues | undefined {
    if (isNumberInsideNote(node)) return { [NOTE_KIND_ATTRIBUTE]: "mark" };
    const reference = readNoteReference(node);
    if (!reference) return undefined;
    const { kind, note, hasCustomMark } = reference;
    // A separate writer, so that a note copied with mere text keeps its lists and headings. It
    // shares the list sheet, because the page has only one style element. The resulting HTML is
    // escaped when it becomes an attribute.
    const text = new HtmlWriter(false, note, false, this.lists).blocks(noteContentOf(note));
    return {
      [NOTE_KIND_ATTRIBUTE]: kind,
      [NOTE_TEXT_ATTRIBUTE]: text,
      [CUSTOM_MARK_ATTRIBUTE]: hasCustomMark && "true",
    };
  }

  #table(copied: CopiedTable): string {
    const { node, columns, rows } = copied;
    const grid = node.grid ?? [];
    // The second column is inclusive. Without a grid there are no widths, and both the col
    // elements and the table width are omitted.
    const widths = grid.slice(columns[0], columns[1] + 1).map(Math.round);
    const cell = ({ place, colSpan, rowSpan, blocks }: CopiedCell) => {
      // Positions covered by a merged cell get no td, since the colspan or rowspan of that cell
      // already takes their place.
      if (!colSpan || !rowSpan) return "";
      const { vAlign, shd, tcMar, effectiveVisualBorders: borders } = place.visibleNode;
      const style = cssDeclarations({
        "vertical-align": cssNameOf(cellAlignments, vAlign),
        "background-color": shd?.displayedColor,
        padding: `${cssPoints(tcMar.top)} ${cssPoints(tcMar.end)} ${cssPoints(tcMar.bottom)} ${cssPoints(tcMar.start)}`,
        "border-top": borderOf(borders.top),
        "border-right": borderOf(borders.right),
        "border-bottom": borderOf(borders.bottom),
        "border-left": borderOf(borders.left),
      });
      // Adds up the grid columns that the cell spans: from column 1 with a span of 2, the widths
      // of columns 1 and 2.
      const width = Math.round(sum(grid.slice(place.gridColumn, place.gridColumn + colSpan))) || undefined;
      const spans = { colspan: colSpan > 1 && colSpan, rowspan: rowSpan > 1 && rowSpan };
      const content = this.blocks(blocks);
      // Tests the text without its tags. "00123" is marked as text, while "0123" is too short and
      // "12345" has no leading zero.
      const sdnum = CODE.test(content.replace(/<[^>]*>/g, "")) && AS_TEXT;
      return element("td", { ...spans, width, style, sdnum }, content);
    };
    return element(
      "table",
      {
        width: sum(widths) || undefined,
        cellspacing: "0",
        style: "border-collapse:collapse",
        [WHOLE_ROWS_ATTRIBUTE]: wholeRowsOf(copied),
      },
      widths.map((width) => openingTag("col", { width })).join("") +
        rows.map(({ cells }) => element("tr", {}, cells.map(cell).join(""))).join(""),
    );
  }
}

/**
 * Returns a marker for a visible object that HTML can't contain, so that the user is notified when the rest is pasted.
 */
function missingObjectMarker(node: ModelTreeNode): string {
  // Comments count as visible objects too, since they would be lost. For anything else that isn't
  // seen, the result is empty.
  const hasFigure = UnsupportedRunChildIdentity.is(node) && node.figure !== undefined;
  const isSeen = hasFigure || isDisplayedUnsupportedNode(node) || (CommentRangeIdentity.is(node) && node.hasComment);
  return isSeen ? element("span", { [MISSING_OBJECT_ATTRIBUTE]: "true" }, "") : "";
}

function runStyle({ rFonts, sz, b, i, color, u, strike, vertAlign, caps, spacing, shd }: Snapshot): string {
  // Underline and strikethrough share one CSS property, so both together give "underline
  // line-through".
  const lines = [u.val !== "none" && "underline", strike !== "none" && "line-through"].filter(Boolean);
  // The normal weight is written explicitly, because text in a heading or a bold list item would
  // otherwise inherit bold. For vertical alignment, "superscript" becomes "super" and "subscript"
  // becomes "sub".
  return cssDeclarations({
    "font-family": familyOf(rFonts),
    "font-size": `${sz}pt`,
    "font-weight": b ? "bold" : "normal",
    "font-style": i && "italic",
    color: colorOf(color.color),
    "background-color": colorOf(shd.fill),
    "text-decoration": lines.join(" "),
    "text-decoration-style": u.val !== "single" && cssNameOf(lineStyles, u.val),
    "vertical-align": vertAlign !== "baseline" && vertAlign.replace("script", ""),
    "text-transform": caps === "normal" && "uppercase",
    "font-variant": caps === "small" && "small-caps",
    "letter-spacing": spacing && cssPoints(spacing),
  });
}

/**
 * Returns the style of a list item's label. The texts of the item define these properties themselves, so only the label
 * is affected.
 */
function labelStyle({ numberingNode: label }: ParagraphNode, mode: ListMode): string {
  // Requires a numbering node, so this is only called for paragraphs with a list mode.
  const { rFonts, sz, b } = effectiveRunProperties(label!);
  return cssDeclarations({
    // Bullets are often in symbol fonts, which have no letters.
    "font-family": mode === "numbered" && familyOf(rFonts),
    "font-size": `${sz}pt`,
    "font-weight": b ? "bold" : "normal",
  });
}

function familyOf({ ascii }: Snapshot): string {
  // Quotes and backslashes get a backslash, so that a font name can't end the CSS string early.
  return `'${ascii.replace(/['\\]/g, "\\$&")}'`;
}

function numbersOf(item: ParagraphNode, level: number): TagValues {
  const format = item.numberingStyle!.getNumberingStyle("numFmt.val", level);
  // The level may be an outer one that the item itself doesn't belong to. Its list then starts at
  // the number displayed there. A start of 1 is the default in HTML and is omitted.
  const start = displayedNumberAt(item, level);
  const style = cssDeclarations({ "list-style-type": cssNameOf(listStyles, format) });
  return { type: cssNameOf(listTypes, format), start: start !== 1 && start, style };
}

function pictureData(picture: TreePictureNode): TagValues {
  const { drawing, rot } = picture;
  const { cx, cy } = drawing?.extent ?? {};
  // src has to stay the first property, because toHtml looks for it directly after the tag name.
  // Without an extent, width and height are omitted.
  const shown = { src: displayedImageKeyOf(picture), width: cx && Math.round(cx), height: cy && Math.round(cy) };
  // Rotation is stored in 60,000ths of a degree, so 5,400,000 gives 90deg.
  const style = cssDeclarations({ transform: rot && `rotate(${rot / 60_000}deg)` });
  const origin = { copiedPictureNodeId: picture._id, copySourceId: copySourceIdOf(picture.root as DocumentNode) };
  // Pictures in the line of text have no position or wrapping, so they end here.
  if (!AnchorDrawingNode.is(drawing)) return { ...shown, style, ...dataAttributes(origin) };
  const { positionH, positionV } = drawing;
  const wrap: Snapshot = drawing.wrap ?? {};
  // Distances come from the wrapping if it defines them, otherwise from the drawing.
  const data = dataAttributes({
    ...origin,
    wrapType: wrapModeOf(picture),
    wrapText: wrap.wrapText,
    ...Object.fromEntries(distanceNames.map((name) => [name, wrap[name] ?? drawing[name]])),
    posOffsetH: positionH?.posOffset,
    posOffsetV: positionV?.posOffset,
    relativeFromH: positionH?.relativeFrom,
    relativeFromV: positionV?.relativeFrom,
  });
  return { ...shown, style, ...data };
}

function sectionData(section: SectionNode): TagValues {
  const [size, margins, cols] = [section.getPgSz(), section.getPgMar(), section.getCols()];
  // Flags are written as 0 or 1, because openingTag would omit the value false. Lists of widths
  // and spaces are joined in the order of the columns.
  return dataAttributes({
    section: "true",
    type: section.getType(),
    pgMar: marginNames.map((name) => cssPoints(margins[name])).join(" "),
    pgSz: [size.orient, cssPoints(size.w), cssPoints(size.h)].join(" "),
    colsEqualWidth: Number(cols.equalWidth),
    colsNum: cols.num ?? "",
    colsSpace: cols.space,
    colsSep: Number(cols.sep),
    colsColWidths: cols.col.map(({ w }) => w).join(" "),
    colsColSpaces: cols.col.map(({ space }) => space).join(" "),
  });
}

function tabStop({ val, leader, pos }: Snapshot): string | [] {
  // A cleared tab is no tab stop. The empty array makes flatMap drop it.
  if (val === "clear") return [];
  return [cssNameOf(cssTabKinds, val), cssNameOf(cssTabLeaders, leader), cssPoints(pos)].filter(Boolean).join(" ");
}

/** Returns the borders of a paragraph, and their distance from its text. */
function paragraphBordersOf(borders: NonNullable<ParagraphNode["pBdr"]>): TagValues {
  const sides = (["top", "right", "bottom", "left"] as const).flatMap((side) => {
    const border = borders[side];
    if (!border || border.isEmpty) return [];
    // The distance from the text becomes padding on the same side, and 0pt if it isn't given.
    return [[`border-${side}`, borderOf(border)] as const, [`padding-${side}`, `${border.space ?? 0}pt`] as const];
  });
  return Object.fromEntries(sides);
}

/** An indent is measured to the text, but borders are outside of it. */
function marginBeside(line: BorderStyle | undefined, indent: number): string | undefined {
  // The border's distance is subtracted, because the padding moves the text inwards by that
  // amount. With an indent of 0 the margin becomes negative, so that the text stays aligned with
  // its neighbors.
  const margin = indent - (line && !line.isEmpty ? pointsToPixels(line.space ?? 0) : 0);
  return margin ? cssPoints(margin) : undefined;
}

function borderOf(border: BorderStyle | undefined): string {
  // "none" is written out for cells, so a missing border is stated rather than left to the
  // application. Unknown line kinds become solid, and a missing color becomes black.
  if (!border || border.isEmpty) return "none";
  return `${cssPoints(border.sz)} ${cssNameOf(borderStyles, border.val) ?? "solid"} ${border.value ?? "#000000"}`;
}

function colorOf(color: string): string | undefined {
  // An automatic color gives undefined, which omits the property. "FF0000" becomes "#FF0000".
  return color === "auto" ? undefined : `#${color}`;
}
