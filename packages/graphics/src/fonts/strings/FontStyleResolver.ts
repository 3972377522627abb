import { service } from "@zorvy/signals";
import { buildFontString } from "./buildFontString.ts";

/** What decides the font of a piece of text. */
export interface FontAttributes {
  fontFamily: string;
  fontSize: number | string;
  fontStyle: string;
  fontWeight: string;
  fontVariant: string;
  vertAlign?: string;
}

/** Something that knows its font strings already, as runs of text do. */
export interface FontStringHolder {
  readonly fontString: string;
  readonly fontStringWithoutVertAlign: string;
}

export interface FontStringOptions {
  /** The font at full size, though the text be raised or lowered. */
  excludeVertAlign?: boolean;
  /** The attributes give the size in pixels, not in points. */
  isPx?: boolean;
  /** The string gives the size in pixels, not in points. */
  toPx?: boolean;
}

const RAISED_TEXT_SCALE = 0.6;

/** Turns the font attributes of text into the string that canvases take. */
export class FontStyleResolver {
  getFontFamily(style: FontAttributes): string {
    return style.fontFamily;
  }

  getByStyle(style: FontAttributes, options: FontStringOptions = {}): string {
    const size = options.excludeVertAlign ? Number(style.fontSize) : getFontSizeForDisplay(style);
    const { fontStyle, fontWeight, fontVariant } = style;
    return buildFontString(
      this.getFontFamily(style),
      size,
      fontStyle,
      fontWeight,
      fontVariant,
      options.isPx,
      options.toPx,
    );
  }

  /** The font string of something that may hold it already; then only `excludeVertAlign` counts. */
  get(source: FontAttributes | FontStringHolder, options: FontStringOptions = {}): string {
    if (!isFontStringHolder(source)) return this.getByStyle(source, options);
    return options.excludeVertAlign ? source.fontStringWithoutVertAlign : source.fontString;
  }
}

export const fontStyleResolver = service(FontStyleResolver);

/** Raised and lowered text is smaller than its font size says. */
export function getFontSizeForDisplay({ fontSize, vertAlign }: Pick<FontAttributes, "fontSize" | "vertAlign">): number {
  const isRaised = vertAlign === "superscript" || vertAlign === "subscript";
  return Number(fontSize) * (isRaised ? RAISED_TEXT_SCALE : 1);
}

function isFontStringHolder(source: object): source is FontStringHolder {
  return "fontString" in source && "fontStringWithoutVertAlign" in source;
}
