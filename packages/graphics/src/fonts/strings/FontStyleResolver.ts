import { service } from "@zorvy/signals";
import { buildFontString } from "./buildFontString.ts";

/** The attributes that determine the font of text. */
export interface FontAttributes {
  fontFamily: string;
  fontSize: number | string;
  fontStyle: string;
  fontWeight: string;
  fontVariant: string;
  vertAlign?: string;
}

/** An object that already has its font strings, such as a run of text. */
export interface FontStringHolder {
  readonly fontString: string;
  readonly fontStringWithoutVertAlign: string;
}

export interface FontStringOptions {
  /** Whether to return the full font size for superscript and subscript text. */
  excludeVertAlign?: boolean;
  /** Whether the size in the attributes is in pixels instead of points. */
  isPx?: boolean;
  /** Whether the size in the result is in pixels instead of points. */
  toPx?: boolean;
}

const RAISED_TEXT_SCALE = 0.6;

/** Converts the font attributes of text to the font string of canvases. */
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

  /**
   * Returns the font string of attributes, or of an object that already has one. For the latter, only
   * `excludeVertAlign` is used.
   */
  get(source: FontAttributes | FontStringHolder, options: FontStringOptions = {}): string {
    if (!isFontStringHolder(source)) return this.getByStyle(source, options);
    return options.excludeVertAlign ? source.fontStringWithoutVertAlign : source.fontString;
  }
}

export const fontStyleResolver = service(FontStyleResolver);

/** Returns the drawn font size, which is smaller for superscript and subscript text. */
export function getFontSizeForDisplay({ fontSize, vertAlign }: Pick<FontAttributes, "fontSize" | "vertAlign">): number {
  const isRaised = vertAlign === "superscript" || vertAlign === "subscript";
  return Number(fontSize) * (isRaised ? RAISED_TEXT_SCALE : 1);
}

function isFontStringHolder(source: object): source is FontStringHolder {
  return "fontString" in source && "fontStringWithoutVertAlign" in source;
}
