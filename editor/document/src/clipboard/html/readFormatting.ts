import { cssColor, cssLength, type Declarations, readBorders, tokensOf, unquote } from "@zorvy/editor-shared/css";
import { defaultFontSize, pixelsToPoints, pointsToPixels } from "@zorvy/graphics";
import { SINGLE_LINE } from "@zorvy/mapper";
import { clamp, roundToStep } from "@zorvy/utils";
import type { Snapshot } from "@zorvy/zizove";
import { toWholeTwips } from "../../paragraphs/formatParagraphs.ts";
import { LONGEST_SIDE } from "../../pictures/reframePicture.ts";
import { writable } from "../../typing/typeText.ts";
import { alignments, borderStyles, cellAlignments, lineStyles, modelNameOf, OWN_LINK } from "./clipboardHtml.ts";

const looksOfTags: [RegExp, Snapshot][] = [
  [/^(b|strong|th)$/, { b: true }],
  [/^(i|em|cite|dfn|var|address)$/, { i: true }],
  [/^(u|ins)$/, { u: { val: "single" } }],
  [/^(s|strike|del)$/, { strike: "sng" }],
  [/^sup$/, { vertAlign: "superscript" }],
  [/^sub$/, { vertAlign: "subscript" }],
  [/^mark$/, { shd: { val: "clear", fill: "FFFF00" } }],
  [/^(pre|code|kbd|samp|tt)$/, { rFonts: fontOf("monospace") }],
];

/** The sizes that a `font` element counts from 1, in points. */
const fontSizes = [8, 10, 12, 14, 18, 24, 36];
const underlineKinds = /^(single|words|double|thick|dotted|dash|dotDash|dotDotDash|wave|none)$/;

/** The formatting of the text in an element: what it says itself, over what it inherits. */
export function readRunProperties(
  element: Element,
  css: Declarations,
  inherited: Snapshot,
  isBlock: boolean,
): Snapshot {
  const { localName: tag } = element;
  const attribute = (name: string) => (tag === "font" && element.getAttribute(name)) || undefined;
  const color = cssColor(css.get("color") ?? attribute("color"));
  const [weight, slant] = [css.get("font-weight"), css.get("font-style")];
  const size = cssLength(css.get("font-size"), pointsToPixels(inherited.sz ?? defaultFontSize));
  const spacing = cssLength(css.get("letter-spacing"));
  const decoration = css.get("text-decoration") ?? css.get("text-decoration-line");
  const isSmallCaps = /small-caps/.test(css.get("font-variant") ?? css.get("font-variant-caps") ?? "");
  const position = css.get("vertical-align");
  const own: Snapshot = {
    rFonts: fontOf(css.get("font-family") ?? attribute("face")),
    sz: size ? clamp(roundToStep(pixelsToPoints(size), 0.5), 1, 1638) : fontSizes[Number(attribute("size")) - 1],
    color: color && { color },
    b: weight && (/bold/i.test(weight) || Number(weight) >= 600),
    i: slant && /italic|oblique/i.test(slant),
    u: readUnderline(css, decoration),
    strike: decoration?.includes("line-through") ? "sng" : undefined,
    vertAlign: position === "super" || position === "sub" ? `${position}script` : undefined,
    caps: isSmallCaps ? "small" : css.get("text-transform") === "uppercase" ? "normal" : undefined,
    spacing: spacing ? clamp(spacing, -100, 100) : undefined,
    shd: isBlock ? undefined : readShading(element, css),
    rtl: (css.get("direction") ?? element.getAttribute("dir")) === "rtl" || undefined,
  };
  const isForeignLink = tag === "a" && element.hasAttribute("href") && !element.hasAttribute(OWN_LINK);
  return {
    ...inherited,
    ...(isForeignLink && { styleId: "Hyperlink", u: undefined, color: undefined }),
    ...looksOfTags.find(([tags]) => tags.test(tag))?.[1],
    ...withoutAbsent(own),
  };
}

function readUnderline(css: Declarations, decoration: string | undefined): Snapshot | undefined {
  const words = tokensOf(css.get("text-underline"));
  const kind = words.find((word) => underlineKinds.test(word));
  if (kind) return { val: kind, color: words.map(cssColor).find(Boolean) };
  if (decoration === "none") return { val: "none" };
  if (!decoration?.includes("underline")) return undefined;
  const styles = [css.get("text-decoration-style"), ...tokensOf(decoration)];
  return { val: styles.map((style) => modelNameOf(lineStyles, style)).find(Boolean) ?? "single" };
}

/** The first font that a list names. Those of a system's own dialogs are nowhere else. */
export function fontOf(families = ""): Snapshot | undefined {
  const generic = new Map(
    Object.entries({ serif: "Times New Roman", "sans-serif": "Arial", monospace: "Courier New" }),
  );
  const names = families.split(",").map((name) => writable(unquote(name)).slice(0, 64));
  const name = names.find((name) => name && !/^(-|ui-|system-ui|BlinkMac|inherit|initial|var\()/.test(name));
  const family = name && (generic.get(name.toLowerCase()) ?? name);
  return family ? { ascii: family, hAnsi: family, cs: family } : undefined;
}

/** Browsers give all that is copied the white of its page. */
function readShading(element: Element, css: Declarations): Snapshot | undefined {
  const values = [css.get("background-color"), ...tokensOf(css.get("background")), element.getAttribute("bgcolor")];
  const fill = values.map(cssColor).find(Boolean);
  return fill && fill !== "FFFFFF" ? { val: "clear", fill } : undefined;
}

/** The formatting of the paragraphs in a block. Indents add up, unless they only make room for the labels of a list. */
export function readParagraphProperties(element: Element, css: Declarations, inherited: Snapshot): Snapshot {
  const { localName: tag } = element;
  const alignment = (css.get("text-align") ?? element.getAttribute("align"))?.toLowerCase().replace("-webkit-", "");
  const jc =
    modelNameOf(alignments, alignment) ?? (alignment === "start" || alignment === "end" ? alignment : undefined);
  const shown = { jc: jc ?? (tag === "center" || tag === "th" ? "center" : inherited.jc) };
  if (/^(table|t(head|body|foot|r)|body)$/.test(tag)) return {};
  if (tag === "td" || tag === "th") return shown;
  return {
    ...inherited,
    ...shown,
    ind: /^(ul|ol|li)$/.test(tag) ? undefined : readParagraphIndent(tag, css, inherited.ind),
    spacing: /^(ul|ol)$/.test(tag) ? inherited.spacing : readParagraphSpacing(css, inherited.spacing),
    shd: readShading(element, css) ?? inherited.shd,
    ...(/^h[1-6]$/.test(tag) && { styleId: `heading ${tag[1]}` }),
  };
}

function readParagraphIndent(tag: string, css: Declarations, inherited: Snapshot = {}): Snapshot {
  const indent = (side: "left" | "right", logical: "start" | "end") => {
    const [margin, padding] = ["margin", "padding"].map(
      (box) => cssLength(css.get(`${box}-inline-${logical}`)) ?? sideOf(css, box, side),
    );
    const quoted = side === "left" && /^(blockquote|dd)$/.test(tag) ? 40 : 0;
    return boundedLength((inherited[logical] ?? 0) + (margin ?? quoted) + (padding ?? 0)) || undefined;
  };
  const firstLineHanging = boundedLength(cssLength(css.get("text-indent"))) || inherited.firstLineHanging;
  return { start: indent("left", "start"), end: indent("right", "end"), firstLineHanging };
}

function readParagraphSpacing(css: Declarations, inherited: Snapshot = {}): Snapshot {
  const space = (side: "top" | "bottom") => {
    const length = boundedLength(sideOf(css, "margin", side));
    return length !== undefined && length >= 0 ? length : undefined;
  };
  const spacing = { ...inherited, ...withoutAbsent({ before: space("top"), after: space("bottom") }) };
  const height = css.get("line-height") ?? "";
  const multiple = /^[\d.]+(%|em)?$/.test(height) ? cssLength(height, 1) : undefined;
  if (multiple !== undefined) return { ...spacing, lineRule: "auto", line: clamp(multiple, 1, 100) * SINGLE_LINE };
  return cssLength(height) === undefined ? spacing : { ...spacing, lineRule: "auto", line: undefined };
}

function sideOf(css: Declarations, box: string, side: "top" | "right" | "bottom" | "left"): number | undefined {
  const [top, right = top, bottom = top, left = right] = tokensOf(css.get(box));
  return cssLength(css.get(`${box}-${side}`) ?? { top, right, bottom, left }[side]);
}

/** A length in whole twips that a file can hold. */
export function boundedLength(pixels: number | undefined): number | undefined {
  return Number.isFinite(pixels) ? toWholeTwips(clamp(pixels!, -LONGEST_SIDE, LONGEST_SIDE)) : undefined;
}

/** The formatting of a cell. It has the background of its row unless it has its own. */
export function readCellProperties(element: Element, css: Declarations, rowCss: Declarations): Snapshot {
  const borders = Object.entries(readBorders(css)).flatMap(([side, { style, width = 1, color = "auto" }]) => {
    if (!style) return [];
    const val = style === "hidden" || !width ? "none" : (modelNameOf(borderStyles, style) ?? "single");
    return [[side, val === "none" ? { val } : { val, sz: roundToStep(clamp(width, 0.5, 16), 1 / 6), color }]];
  });
  return {
    vAlign: modelNameOf(cellAlignments, css.get("vertical-align") ?? element.getAttribute("valign")),
    shd: readShading(element, css) ?? readShading(element.parentElement!, rowCss),
    tcBorders: Object.fromEntries(borders),
  };
}

function withoutAbsent(values: Snapshot): Snapshot {
  return Object.fromEntries(Object.entries(values).filter(([, value]) => value !== undefined));
}
