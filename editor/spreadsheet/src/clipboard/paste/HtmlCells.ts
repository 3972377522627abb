/*
 * Turns the cell elements of HTML tables, and lines of text outside tables, into pasted cells with
 * a value or text, formatting, link and formula. For an element, the formatting is read first,
 * because its font is where reading the text starts; both kinds of input then meet in `#build`,
 * which prefers an exact value from the element to the displayed text. Two caches let cells with
 * the same attributes share formatting objects, and they compare fonts by identity. Pictures are
 * gathered along the way, so `pictures` and `hasOtherPictures` are complete only after the last
 * cell is converted.
 */
import {
  type CssBorder,
  type CssFontProperties,
  cssColor,
  parseCssBorder,
  readBorders,
  type StyleSheets,
  unquoteCss,
} from "@zorvy/editor-shared/css";
import { errorNamed, formatKindOf, START_OF_1904 } from "@zorvy/formulas";
import { pixelsToPoints } from "@zorvy/graphics";
import { fromA1Text } from "@zorvy/ranges";
import type { BorderLine, CopiedFormula, PastedCell, PastedFormat } from "@zorvy/sheet-operations";
import { clamp, roundToStep } from "@zorvy/utils";
import type { NodeRecord, RichTextNode } from "@zorvy/workbook";
import { BOOLEAN_FORMAT, CELL_FORMULA_ATTRIBUTE } from "../clipboardHtml.ts";
import { findHtmlPictures } from "./findHtmlPictures.ts";
import type { HtmlRun, HtmlText } from "./HtmlText.ts";
import { readSdnum } from "./readSdnum.ts";

interface HtmlSource {
  /** Whether numbers have their exact value in an attribute, so that cells without it are text. */
  readonly isExact: boolean;
  /** Whether this application has written the HTML, so that its rules contain all formatting. */
  readonly isOwn: boolean;
  /** Whether the HTML is text from within a cell, which has fonts but no cell formatting. */
  readonly isCellText: boolean;
  /**
   * Whether date values have to count from 1904. `#valueOf` then subtracts `START_OF_1904` from
   * exact values with a date format.
   */
  readonly date1904: boolean;
}

/** The formatting of a cell element. */
interface ElementFormat extends PastedFormat {
  /**
   * Stays undefined for an element with `sdval` and no `mso-number-format`; `#valueOf` reads the
   * `sdnum` of such a cell itself.
   */
  readonly formatCode?: string;
  /**
   * The font of the row, overridden by that of the cell. It is also the font of the whole cell if
   * its runs differ.
   */
  readonly textFont: CssFontProperties;
}

/** Number formats that some programs specify by name. */
const namedFormats = new Map(
  Object.entries({
    General: "General",
    Fixed: "0.00",
    Standard: "#,##0.00",
    Percent: "0.00%",
    Scientific: "0.00E+00",
    "Short Date": "mm-dd-yy",
    "Short Time": "h:mm",
    "Long Time": "h:mm:ss",
  }),
);

/** Converts the cells of HTML tables to pasted cells. */
export class HtmlCells {
  /** The addresses of pictures that are the only content of their cell. */
  readonly pictures = new Map<PastedCell, string>();
  /** Whether there are pictures next to text, which a cell can't contain. */
  hasOtherPictures = false;
  /**
   * Keyed by the attributes that decide the formatting. Sharing the object matters beyond speed:
   * `#readFormat` starts from a new `{}` font, so without this cache no two cells would share a
   * `textFont` or an entry in `#joinedFormats`.
   */
  readonly #elements = new Map<string, ElementFormat>();
  /** Caches the joined formatting by cell element formatting, text font and flags. */
  readonly #joinedFormats = new Map<ElementFormat | undefined, Map<CssFontProperties, Map<string, PastedFormat>>>();

  constructor(
    private readonly css: StyleSheets,
    private readonly text: HtmlText,
    private readonly source: HtmlSource,
  ) {}

  ofElement(element: Element, row: Element): PastedCell {
    const format = this.#formatOf(element, row);
    const lines = this.text.linesOf(element, format.textFont);
    // A closing `<br>` or block leaves empty lines at the end, which would add line breaks to the
    // value: "a<br>" is read as two lines and becomes "a". The first line always stays.
    while (lines.length > 1 && !lines.at(-1)!.length) lines.pop();
    // A line break takes the font of the text after it, so that two lines in the same font still
    // count as uniform. Before an empty line it takes the font of the cell.
    const runs = lines.flatMap((line, at) =>
      at ? [{ text: "\n", font: line[0]?.font ?? format.textFont }, ...line] : line,
    );
    const formula = readFormula(element);
    const value = this.#build(runs, format, element);
    const cell = formula ? { ...value, formula } : value;
    const [picture, ...others] = findHtmlPictures(element, this.css);
    const isAlone = "value" in cell && cell.value === "";
    // The key is the returned object itself, so the formula has to be added before this. A later
    // copy of the cell wouldn't be found in the map.
    if (picture && isAlone) this.pictures.set(cell, picture.address);
    this.hasOtherPictures ||= others.length > 0 || (picture !== undefined && !isAlone);
    return cell;
  }

  /** Converts a line outside of tables. */
  ofRuns(runs: readonly HtmlRun[]): PastedCell {
    // Without an element there is no exact value, and error names aren't recognized either.
    const cell = this.#build(runs, undefined);
    return this.source.isCellText ? { ...cell, format: { font: cell.format?.font, isAddition: true } } : cell;
  }

  #build(runs: readonly HtmlRun[], own: ElementFormat | undefined, element?: Element): PastedCell {
    const text = runs.map(({ text }) => text).join("");
    // `every` is true for an empty list without reading `runs[0]`, so an empty cell counts as
    // uniform.
    const isUniform = runs.every(({ font }) => font === runs[0]!.font);
    const value = element && this.#valueOf(element, text.trim(), own?.formatCode);
    const isNumber = value && "value" in value && typeof value.value === "number";
    const align = own?.alignment?.horizontal;
    // Some programs specify the default alignment explicitly.
    const isUsual = align && !this.source.isOwn && align === (isNumber ? "right" : "left");
    const link = runs.find(({ link }) => link)?.link;
    // Links copied from this application already have the formatting of their cell.
    const looksLinked = link && !this.source.isOwn;
    // The flags are joined in a fixed order because the string is a cache key. Two lines with an
    // explicit left alignment from another program give "wu".
    const flags = `${text.includes("\n") ? "w" : ""}${isUsual ? "u" : ""}${looksLinked ? "l" : ""}`;
    const format = this.#join(own, isUniform ? (runs[0]?.font ?? own?.textFont ?? {}) : (own?.textFont ?? {}), flags);
    // An exact value or an error replaces the displayed text, and with it any differences in font
    // within the cell.
    if (value) return { format: format, link, ...value };
    const isText = this.source.isExact || own?.formatCode === "@";
    const formatCode = own?.formatCode;
    // Cells with only spaces, including non-breaking ones, become empty. They keep their
    // formatting but lose a link.
    if (!text.trim()) return { value: "", format: format, formatCode };
    if (!isUniform) {
      const richText = toRichText(runs);
      // The currency symbol often has another font than the amount. Digits in another font are a different number, such
      // as that of a footnote.
      const [first, ...others] = runs.filter(({ text }) => /\d/.test(text));
      // "100" with "₽" in another font is an amount, so it keeps `text` beside the rich text. "5"
      // with a raised "2" has digits in two fonts and stays rich text only, as does text without
      // digits.
      const isAmount = first && !isText && others.every(({ font }) => font === first.font);
      return isAmount
        ? { text, richText, format: format, link, formatCode }
        : { value: richText, format: format, link, formatCode };
    }
    return isText ? { value: text, format: format, link, formatCode } : { text, format: format, link, formatCode };
  }

  /** Returns the exact value of a cell, if its element has one. */
  #valueOf(
    element: Element,
    text: string,
    ownCode: string | undefined,
  ): (Pick<PastedCell, "formatCode"> & { value: any }) | undefined {
    const error = errorNamed(text);
    if (error) return { value: { error }, formatCode: ownCode };
    const digits = element.getAttribute("sdval");
    if (!digits) return undefined;
    const code = readSdnum(element.getAttribute("sdnum"));
    // Accepts a decimal comma: "0,5" becomes 0.5. What still isn't a number is given up below, and
    // `#build` uses the displayed text.
    const value = Number(digits.replace(",", "."));
    if (code === BOOLEAN_FORMAT) return { value: value !== 0, formatCode: ownCode };
    if (!Number.isFinite(value)) return undefined;
    // A format from the style rules wins over `sdnum`. For our own HTML `sdnum` is ignored, as it
    // may hold only the nearest format that LibreOffice knows.
    const formatCode = ownCode ?? (this.source.isOwn ? undefined : code);
    const isDate = this.source.date1904 && formatCode && formatKindOf(formatCode) === "date";
    return { value: isDate ? value - START_OF_1904 : value, formatCode };
  }

  /**
   * Cells share the returned object, so changing the format of one would change others. `own` is
   * undefined for lines outside tables, which is a valid key too.
   */
  #join(own: ElementFormat | undefined, font: CssFontProperties, flags: string): PastedFormat {
    let byFont = this.#joinedFormats.get(own);
    if (!byFont) this.#joinedFormats.set(own, (byFont = new Map()));
    let byFlags = byFont.get(font);
    if (!byFlags) byFont.set(font, (byFlags = new Map()));
    let format = byFlags.get(flags);
    if (!format) {
      const { fill, borders } = own ?? {};
      const alignment = {
        ...own?.alignment,
        ...(flags.includes("u") && { horizontal: undefined }),
        ...(flags.includes("w") && { wrapText: true }),
      };
      byFlags.set(flags, (format = { isLink: flags.includes("l"), font: toFont(font), fill, borders, alignment }));
    }
    return format;
  }

  #formatOf(element: Element, row: Element): ElementFormat {
    const said = ["class", "style", "bgcolor", "align", "valign"];
    const key = [element, row].flatMap((item) => [item.localName, ...said.map((name) => item.getAttribute(name))]);
    // `#readFormat` ignores `sdnum` if there is an `sdval`, so it is left out of the key then, and
    // cells that differ only in it share an entry.
    const name = `${key.join("|")}|${element.hasAttribute("sdval") ? "" : element.getAttribute("sdnum")}`;
    let format = this.#elements.get(name);
    if (!format) this.#elements.set(name, (format = this.#readFormat(element, row)));
    return format;
  }

  #readFormat(element: Element, row: Element): ElementFormat {
    const [css, rowCss] = [this.css.declarationsOf(element), this.css.declarationsOf(row)];
    // Listed by priority: the cell before its row, and CSS before the `bgcolor` attribute. The
    // first one that gives a colour wins.
    const background = [element, row].flatMap((item, at) => {
      const own = at ? rowCss : css;
      return [own.get("background-color"), own.get("background"), item.getAttribute("bgcolor")];
    });
    const color = background.map(cssColor).find(Boolean);
    const align = (css.get("text-align") ?? element.getAttribute("align"))?.toLowerCase();
    const vertical = (css.get("vertical-align") ?? element.getAttribute("valign"))?.toLowerCase();
    const format = css.get("mso-number-format");
    const code = format && unquoteCss(format);
    // Only from these sources do `white-space` and `overflow` count as cell settings. Text with
    // line breaks is wrapped in any case, through the "w" flag.
    const isOffice = css.has("mso-number-format") || this.source.isExact;
    const numberIn = (name: string) => Number.parseInt(css.get(name) ?? "0", 10) || undefined;
    // Positive angles stay as they are, while negative ones continue after 90: -45 becomes 90 + 45
    // = 135.
    const degrees = numberIn("mso-rotate") ?? 0;
    const diagonal = (side: string) => toLine(parseCssBorder(css.get(`mso-diagonal-${side}`) ?? "none"));
    const sides = Object.entries(readBorders(css)).map(([side, border]) => [side, toLine(border)]);
    return {
      textFont: this.text.fontOf(element, this.text.fontOf(row, {})),
      formatCode: code
        ? (namedFormats.get(code) ?? code)
        : element.hasAttribute("sdval") || this.source.isOwn
          ? undefined
          : readSdnum(element.getAttribute("sdnum")),
      // Browsers add the white background of the page to everything that is copied.
      fill: color && (color !== "FFFFFF" || this.source.isOwn) ? { rgb: `FF${color}` } : undefined,
      alignment: {
        horizontal:
          align && /^(left|right|center|justify|fill|distributed)$/.test(align) ? (align as "left") : undefined,
        vertical: vertical === "middle" ? "center" : vertical === "top" ? "top" : undefined,
        wrapText: (isOffice && css.get("white-space") === "normal") || undefined,
        clipText: (isOffice && css.get("overflow") === "hidden") || undefined,
        shrinkToFit: css.get("mso-text-control") === "shrinktofit" || undefined,
        indent: numberIn("mso-char-indent-count"),
        textRotation: degrees < 0 ? 90 - degrees : degrees,
      },
      borders: { ...Object.fromEntries(sides), diagonalUp: diagonal("up"), diagonalDown: diagonal("down") },
    };
  }
}

function readFormula(element: Element): CopiedFormula | undefined {
  // The attribute holds the address of the copied cell directly before its formula: "B2=A1+1"
  // splits into "B2" and "=A1+1". The formula may contain line breaks.
  const [, address = "", text = ""] = /^(\w+)(=.*)$/s.exec(element.getAttribute(CELL_FORMULA_ATTRIBUTE) ?? "") ?? [];
  const [row, col] = fromA1Text(address) ?? [-1, -1];
  return row >= 0 && col >= 0 ? { text, from: [row, col] } : undefined;
}

function toLine({ width = 1, style, color }: CssBorder): BorderLine | undefined {
  // Widths are rounded to whole pixels first: 0.4 gives no line, 1 a thin one, 2 a medium one and
  // 3 or more a thick one. Styles without an entry in `names` are drawn as solid lines.
  const pixels = Math.round(width);
  if (!style || !pixels || style === "none" || style === "hidden") return undefined;
  const names = {
    double: "double",
    dotted: "dotted",
    dashed: pixels > 1 ? "mediumDashed" : "dashed",
  };
  const solid = pixels > 2 ? "thick" : pixels > 1 ? "medium" : "thin";
  return { style: names[style as "double"] ?? solid, ...(color && { color: { rgb: `FF${color}` } }) };
}

function toFont({
  family,
  size,
  color,
  isBold,
  isItalic,
  isUnderlined,
  hasDoubleLine,
  isStruck,
  position,
}: CssFontProperties) {
  // Properties that aren't set are left out instead of being undefined. Sizes are rounded to half
  // points, so about 14.67 pixels become 11 points, and kept from 1 to 409.
  return {
    ...(family && { name: family }),
    ...(size && { sz: clamp(roundToStep(pixelsToPoints(size), 0.5), 1, 409) }),
    ...(color && { color: { rgb: `FF${color}` } }),
    ...(isBold && { b: true }),
    ...(isItalic && { i: true }),
    ...(isUnderlined && { u: hasDoubleLine ? "double" : "single" }),
    ...(isStruck && { strike: true }),
    ...(position && { vertAlign: `${position}script` }),
  };
}

function toRichText(runs: readonly HtmlRun[]): NodeRecord<RichTextNode> {
  const toRun = ({ text, font }: HtmlRun) => {
    // Fonts within rich text have their name in `rFont`, unlike the font of a cell, so `name` is
    // taken out and added again under that key.
    const { name, ...rest } = toFont(font) as ReturnType<typeof toFont> & { name?: string };
    return { rPr: { ...rest, ...(name && { rFont: name }) }, t: { v_: text } };
  };
  return { r: runs.map(toRun) } as NodeRecord<RichTextNode>;
}
