import { FORMAT_COLOR_ATTRIBUTE } from "@zorvy/editor-shared/clipboard";
import {
  cssColor,
  cssLength,
  cssTokensOf,
  type Declarations,
  firstFontFamily,
  readBorders,
  readFontProperties,
} from "@zorvy/editor-shared/css";
import { defaultFontSize, pixelsToPoints, pointsToPixels } from "@zorvy/graphics";
import { SINGLE_LINE } from "@zorvy/mapper";
import { clamp, pickDefined, roundToStep, sum } from "@zorvy/utils";
import type { Snapshot, TabStop } from "@zorvy/zizove";
import { toWholeTwips } from "../../editing/toWholeTwips.ts";
import { MAX_PICTURE_SIDE } from "../../pictures/reframePicture.ts";
import { removeInvalidCharacters } from "../../typing/typeText.ts";
import {
  alignments,
  borderStyles,
  cellAlignments,
  cssTabKinds,
  cssTabLeaders,
  lineStyles,
  modelNameOf,
  STYLE_NAME_ATTRIBUTE,
  UNSTYLED_LINK_ATTRIBUTE,
} from "./clipboardHtml.ts";

type Side = keyof ReturnType<typeof readBorders>;

/** Maximum distance between a border and the text that files can store, in points. */
const MAX_BORDER_SPACE = 31;

/**
 * Maximum number of words read about tab stops, because other applications reject paragraphs with more than 64 stops.
 */
const MAX_TAB_STOP_WORDS = 64;

const underlineKinds = /^(single|words|double|thick|dotted|dash|dotDash|dotDotDash|wave|none)$/;

/** Returns the formatting of the text in an element: its own, merged with the inherited one. */
export function readRunProperties(
  element: Element,
  css: Declarations,
  inherited: Snapshot,
  isBlock: boolean,
): Snapshot {
  const { localName: tag } = element;
  const formatting = readFontProperties(element, css, pointsToPixels(inherited.sz ?? defaultFontSize));
  const { size, color, position } = formatting;
  const shown = cssColor(element.getAttribute(FORMAT_COLOR_ATTRIBUTE)) ?? color;
  const spacing = cssLength(css.get("letter-spacing"));
  const isSmallCaps = /small-caps/.test(css.get("font-variant") ?? css.get("font-variant-caps") ?? "");
  const own: Snapshot = {
    rFonts: formatting.family && parseFont(formatting.family),
    sz: size && clamp(roundToStep(pixelsToPoints(size), 0.5), 1, 1638),
    color: shown && { color: shown },
    b: formatting.isBold,
    i: formatting.isItalic,
    u: readUnderline(css, formatting.isUnderlined),
    strike: formatting.isStruck && "sng",
    vertAlign: position && `${position}script`,
    caps: isSmallCaps ? "small" : css.get("text-transform") === "uppercase" ? "normal" : undefined,
    spacing: spacing ? clamp(spacing, -100, 100) : undefined,
    shd: isBlock
      ? undefined
      : (readShading(element, css) ?? (tag === "mark" ? { val: "clear", fill: "FFFF00" } : undefined)),
    rtl: (css.get("direction") ?? element.getAttribute("dir")) === "rtl" || undefined,
  };
  const isForeignLink = tag === "a" && element.hasAttribute("href") && !element.hasAttribute(UNSTYLED_LINK_ATTRIBUTE);
  return {
    ...inherited,
    ...(isForeignLink && { styleId: "Hyperlink", u: undefined, color: undefined }),
    ...pickDefined(own),
  };
}

function readUnderline(css: Declarations, isUnderlined: boolean | undefined): Snapshot | undefined {
  const words = cssTokensOf(css.get("text-underline"));
  const kind = words.find((word) => underlineKinds.test(word));
  if (kind) return { val: kind, color: words.map(cssColor).find(Boolean) };
  if (!isUnderlined) return isUnderlined === false ? { val: "none" } : undefined;
  const styles = [css.get("text-decoration-style"), ...cssTokensOf(css.get("text-decoration"))];
  return { val: styles.map((style) => modelNameOf(lineStyles, style)).find(Boolean) ?? "single" };
}

/** Returns the first font of a CSS font list. */
export function parseFont(families: string | undefined): Snapshot | undefined {
  const family = removeInvalidCharacters(firstFontFamily(families) ?? "");
  return family ? { ascii: family, hAnsi: family, cs: family } : undefined;
}

/** Browsers add the white background of the page to everything that is copied. */
function readShading(element: Element, css: Declarations): Snapshot | undefined {
  const values = [css.get("background-color"), ...cssTokensOf(css.get("background")), element.getAttribute("bgcolor")];
  const fill = values.map(cssColor).find(Boolean);
  return fill && fill !== "FFFFFF" ? { val: "clear", fill } : undefined;
}

/**
 * The formatting of paragraphs in cells: no indents and no spacing, unless the HTML defines them. The document's
 * default style is meant for normal text.
 */
export const cellParagraph: Snapshot = {
  jc: "start",
  ind: { start: 0, end: 0, firstLineHanging: 0 },
  spacing: {
    before: 0,
    after: 0,
    beforeAutospacing: false,
    afterAutospacing: false,
    line: SINGLE_LINE,
    lineRule: "auto",
  },
};

/**
 * Returns the formatting of the paragraphs in a block. Indents are added up, except those that lists have for their
 * labels.
 */
export function readParagraphProperties(element: Element, css: Declarations, inherited: Snapshot): Snapshot {
  const { localName: tag } = element;
  const alignment = (css.get("text-align") ?? element.getAttribute("align"))?.toLowerCase().replace("-webkit-", "");
  const jc =
    modelNameOf(alignments, alignment) ?? (alignment === "start" || alignment === "end" ? alignment : undefined);
  // Spreadsheets align numbers to the right without defining that in the HTML.
  const usual = tag === "center" || tag === "th" ? "center" : element.hasAttribute("sdval") ? "end" : inherited.jc;
  const shown = { jc: jc ?? usual };
  if (/^(table|t(head|body|foot|r)|body)$/.test(tag)) return {};
  if (tag === "td" || tag === "th") return { ...cellParagraph, ...pickDefined(shown) };
  return {
    ...inherited,
    ...shown,
    ind: /^(ul|ol|li)$/.test(tag) ? undefined : readParagraphIndent(tag, css, inherited.ind),
    spacing: /^(ul|ol)$/.test(tag) ? inherited.spacing : readParagraphSpacing(css, inherited.spacing),
    shd: readShading(element, css) ?? inherited.shd,
    ...(/^h[1-6]$/.test(tag) && { styleId: `heading ${tag[1]}` }),
    ...(/^(p|h[1-6])$/.test(tag) && {
      styleName: element.getAttribute(STYLE_NAME_ATTRIBUTE) ?? undefined,
      pBdr: readParagraphBorders(css),
      tabs: readTabStops(css),
    }),
  };
}

/** Word processors write the properties of a tab stop before its position: "right dotted 16cm". */
function readTabStops(css: Declarations): TabStop[] | undefined {
  const stops: TabStop[] = [];
  let formatting: Omit<TabStop, "pos"> = {};
  for (const word of cssTokensOf(css.get("tab-stops")).slice(0, MAX_TAB_STOP_WORDS)) {
    const pos = limitLength(cssLength(word));
    const [val, leader] = [modelNameOf(cssTabKinds, word), modelNameOf(cssTabLeaders, word)];
    if (pos === undefined) formatting = { ...formatting, ...(val && { val }), ...(leader && { leader }) };
    else {
      stops.push({ val: "left", ...formatting, pos });
      formatting = {};
    }
  }
  return stops.length ? stops : undefined;
}

function readParagraphIndent(tag: string, css: Declarations, inherited: Snapshot = {}): Snapshot {
  const indent = (side: "left" | "right", logical: "start" | "end") => {
    const [margin, padding] = ["margin", "padding"].map(
      (box) => cssLength(css.get(`${box}-inline-${logical}`)) ?? sideOf(css, box, side),
    );
    const quoted = side === "left" && /^(blockquote|dd)$/.test(tag) ? 40 : 0;
    return limitLength((inherited[logical] ?? 0) + (margin ?? quoted) + (padding ?? 0)) || inherited[logical];
  };
  const firstLineHanging = limitLength(cssLength(css.get("text-indent"))) || inherited.firstLineHanging;
  return { start: indent("left", "start"), end: indent("right", "end"), firstLineHanging };
}

function readParagraphSpacing(css: Declarations, inherited: Snapshot = {}): Snapshot {
  const space = (side: "top" | "bottom") => {
    const margin = valueOfSide(css, "margin", side);
    // Word processors omit the unit if it is points.
    const length = limitLength(cssLength(/^[\d.]+$/.test(margin ?? "") ? `${margin}pt` : margin));
    return length !== undefined && length >= 0 ? length : undefined;
  };
  const [before, after] = [space("top"), space("bottom")];
  // Automatic spacing of the style would replace the given one.
  const spacing = {
    ...inherited,
    ...(before !== undefined && { before, beforeAutospacing: false }),
    ...(after !== undefined && { after, afterAutospacing: false }),
  };
  const height = css.get("line-height") ?? "";
  const multiple = /^[\d.]+(%|em)?$/.test(height) ? cssLength(height, 1) : undefined;
  if (multiple !== undefined) return { ...spacing, lineRule: "auto", line: clamp(multiple, 1, 100) * SINGLE_LINE };
  // A fixed line height only suits the font of its web page.
  return cssLength(height) === undefined ? spacing : { ...spacing, lineRule: undefined, line: undefined };
}

function sideOf(css: Declarations, box: string, side: Side): number | undefined {
  return cssLength(valueOfSide(css, box, side));
}

function valueOfSide(css: Declarations, box: string, side: Side): string | undefined {
  const [top, right = top, bottom = top, left = right] = cssTokensOf(css.get(box));
  return css.get(`${box}-${side}`) ?? { top, right, bottom, left }[side];
}

/** Limits a length to what files can store, in whole twips. */
export function limitLength(pixels: number | undefined): number | undefined {
  return Number.isFinite(pixels) ? toWholeTwips(clamp(pixels!, -MAX_PICTURE_SIDE, MAX_PICTURE_SIDE)) : undefined;
}

/** The borders of a paragraph, and their distance from its text. */
function readParagraphBorders(css: Declarations): Snapshot | undefined {
  const lines = bordersIn(css).flatMap(([side, border]) => {
    const space = clamp(Math.round(pixelsToPoints(sideOf(css, "padding", side) ?? 0)), 0, MAX_BORDER_SPACE);
    return border.val === "none" ? [] : [[side, { ...border, space }]];
  });
  return lines.length ? Object.fromEntries(lines) : undefined;
}

/** Returns the formatting of a cell. Without a background of its own, it gets that of its row. */
export function readCellProperties(element: Element, css: Declarations, rowCss: Declarations): Snapshot {
  return {
    vAlign: modelNameOf(cellAlignments, css.get("vertical-align") ?? element.getAttribute("valign")),
    shd: readShading(element, css) ?? readShading(element.parentElement!, rowCss),
    tcBorders: Object.fromEntries(bordersIn(css)),
  };
}

/** Returns the total padding at the sides of a cell. */
export function readSidePadding(element: Element, css: Declarations): number {
  const usual = cssLength(element.closest("table")?.getAttribute("cellpadding")) ?? 0;
  return sum((["left", "right"] as const).map((side) => sideOf(css, "padding", side) ?? usual));
}

function bordersIn(css: Declarations): [Side, Snapshot][] {
  return Object.entries(readBorders(css)).flatMap(([side, { style, width = 1, color = "auto" }]) => {
    if (!style) return [];
    const val = style === "hidden" || !width ? "none" : (modelNameOf(borderStyles, style) ?? "single");
    const border = val === "none" ? { val } : { val, sz: roundToStep(clamp(width, 0.5, 16), 1 / 6), color };
    return [[side as Side, border]];
  });
}
