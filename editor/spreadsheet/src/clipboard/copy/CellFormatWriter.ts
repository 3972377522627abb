import { INDENT_WIDTH, type ResolvedCellFormat } from "@zorvy/grid";
import { escapeXml } from "@zorvy/utils";
import { cssBorderStyles, fontSizeNumber, fontSizes } from "../clipboardHtml.ts";

/** The HTML for cells with the same formatting. */
export interface CellFormatHtml {
  /** The attributes of the cell element, with a leading space. */
  readonly attributes: string;
  /** The tags before and after the text of a cell. */
  readonly open: string;
  readonly close: string;
}

/**
 * Writes each combination of formatting once: as a CSS rule, and as legacy attributes and tags, because some programs
 * read only these.
 */
export class CellFormatWriter {
  readonly #formats = new Map<ResolvedCellFormat, Map<string, CellFormatHtml>>();
  #rules: string[] = [];

  /** The font of the table. If it is `undefined`, each cell specifies its font. */
  constructor(readonly plain: ResolvedCellFormat["font"] | undefined) {}

  get css(): string {
    return this.#rules.join("\n");
  }

  /**
   * The name of the rule is derived from the index of the style, with a suffix if a conditional format changes the
   * formatting. `end` is the border of the last cell of a merged range, which provides the right and bottom border.
   */
  write(
    style: number,
    format: ResolvedCellFormat,
    formatCode: string,
    end: ResolvedCellFormat["border"],
  ): CellFormatHtml {
    const { right, bottom } = end ?? {};
    const border = end === format.border ? end : { ...format.border, right, bottom };
    const key = end === format.border ? formatCode : formatCode + JSON.stringify([right, bottom]);
    let byFormat = this.#formats.get(format);
    if (!byFormat) this.#formats.set(format, (byFormat = new Map()));
    let written = byFormat.get(key);
    if (!written) {
      const isTaken = this.#rules.some((rule) => rule.startsWith(`.xl${style}{`));
      const name = isTaken ? `xl${style}_${this.#rules.length}` : `xl${style}`;
      this.#rules.push(`.${name}{${declarationsOf({ ...format, border }, formatCode)}}`);
      byFormat.set(
        key,
        (written = { attributes: ` class=${name}${attributesOf(format)}`, ...fontTags(format.font, this.plain) }),
      );
    }
    return written;
  }
}

function declarationsOf(format: ResolvedCellFormat, formatCode: string): string {
  const { font, horizontal, vertical, border, fill } = format;
  const lines = [font.underline !== "none" && "underline", font.isStruck && "line-through"].filter(Boolean).join(" ");
  const sides = Object.entries(border ?? {}).map(([side, line]) => {
    if (!line) return undefined;
    const { kind, width, color } = line;
    const name = { diagonalUp: "mso-diagonal-up", diagonalDown: "mso-diagonal-down" }[side] ?? `border-${side}`;
    return `${name}:${kind === "double" ? 3 : width}px ${cssBorderStyles[kind] ?? "solid"} ${color}`;
  });
  const declarations = [
    `font-family:${cssString(font.fontFamily)}`,
    `font-size:${font.fontSize}pt`,
    font.isBold && "font-weight:700",
    font.isItalic && "font-style:italic",
    lines && `text-decoration:${lines}`,
    font.underline === "double" && "text-decoration-style:double",
    `color:${font.color}`,
    fill && `background:${fill.color}`,
    vertical !== "bottom" && `vertical-align:${vertical === "top" ? "top" : "middle"}`,
    horizontal && `text-align:${horizontal === "centerContinuous" ? "center" : horizontal}`,
    format.wraps && "white-space:normal",
    format.clips && "overflow:hidden",
    format.shrinks && "mso-text-control:shrinktofit",
    format.indent && `mso-char-indent-count:${format.indent / INDENT_WIDTH}`,
    format.rotation && `mso-rotate:${format.rotation}`,
    ...sides,
    formatCode !== "General" && `mso-number-format:${cssString(formatCode)}`,
  ];
  return declarations.filter(Boolean).join(";");
}

function attributesOf({ horizontal, vertical, fill }: ResolvedCellFormat): string {
  const align = horizontal && { left: "left", right: "right", center: "center" }[horizontal as string];
  const valign = { top: "top", center: "middle" }[vertical as string];
  return `${align ? ` align=${align}` : ""}${valign ? ` valign=${valign}` : ""}${fill ? ` bgcolor="${fill.color}"` : ""}`;
}

/** Returns the tags for the differences between a font and the font of the table, if there is one. */
export function fontTags(
  font: FontTagsStyle,
  plain: FontTagsStyle | undefined,
): Pick<CellFormatHtml, "open" | "close"> {
  const { fontFamily, fontSize, color, vertAlign } = font;
  const position = { superscript: "sup", subscript: "sub", baseline: undefined }[vertAlign];
  const names = [font.isBold && "b", font.isItalic && "i", font.underline !== "none" && "u", font.isStruck && "s"];
  const tags = [...names, position].filter((name) => typeof name === "string");
  const open = tags.map((name) => `<${name}>`).join("");
  const close = tags
    .map((name) => `</${name}>`)
    .toReversed()
    .join("");
  const isPlain = plain?.fontFamily === fontFamily && plain.fontSize === fontSize && plain.color === color;
  if (isPlain) return { open, close };
  const face = `<font face="${escapeXml(fontFamily)}"${sizeAttributes(fontSize)}${color === "#000000" ? "" : ` color="${color}"`}>`;
  return { open: open + face, close: `</font>${close}` };
}

type FontTagsStyle = Omit<
  ResolvedCellFormat["font"],
  "fontString" | "size" | "raise" | "descent" | "lineHeight" | "digitShare"
>;

/**
 * Other programs use about 10 points by default, so the size is left out there: they would apply the nearest of the
 * seven sizes exactly.
 */
function sizeAttributes(points: number): string {
  const number = fontSizeNumber(points);
  if (fontSizes[number - 1] === points) return ` size=${number}`;
  return Math.abs(points - 10) <= 1 ? "" : ` size=${number} style="font-size:${points}pt"`;
}

/** Returns a CSS string that is safe within HTML. */
function cssString(text: string): string {
  return `"${text.replace(/[\\"<>&\n\r\f]/g, (character) => `\\${character.charCodeAt(0).toString(16)} `)}"`;
}
