/** The font properties that a segment of text sets itself. */
export interface SegmentFont {
  readonly bold?: boolean;
  readonly italic?: boolean;
  readonly strikethrough?: boolean;
  readonly underline?: "none" | "single" | "double";
  readonly fontFamily?: string;
  /** In points. */
  readonly fontSize?: number;
  readonly color?: string;
  readonly vertAlign?: "superscript" | "subscript";
}

export interface TextSegment extends SegmentFont {
  readonly text: string;
}

/** The properties that all characters of a range have in common. `null` means that they differ. */
export interface CommonStyles {
  readonly bold: boolean;
  readonly italic: boolean;
  readonly strikethrough: boolean;
  readonly underline: SegmentFont["underline"] | null;
  readonly color: string | undefined | null;
  readonly fontFamily: string | null;
  readonly fontSize: number | null;
}

/** The font of the cell, which applies to segments without their own. */
export interface OuterFont {
  readonly outerFontFamily: string;
  readonly outerFontSize: number;
}

/** Immutable rich text of a cell. Negative positions count from the end. */
export class FormattedText {
  readonly plainText: string;

  constructor(readonly segments: readonly TextSegment[] = []) {
    this.plainText = segments.map(({ text }) => text).join("");
  }

  /** Creates text in the font of its cell. */
  static of(text: string): FormattedText {
    return new FormattedText(text ? [{ text }] : []);
  }

  slice(start: number, end?: number): FormattedText {
    const [first, last] = this.#range(start, end);
    let at = 0;
    const pieces = this.segments.map((segment) => {
      const text = segment.text.slice(Math.max(first - at, 0), Math.max(last - at, 0));
      at += segment.text.length;
      return { ...segment, text };
    });
    return new FormattedText(pieces.filter(({ text }) => text));
  }

  /** For an empty range, returns the styles of the character before it. */
  getStylesInRange(start: number | null, end: number | undefined, outer: OuterFont): CommonStyles {
    const { outerFontFamily: fontFamily, outerFontSize: fontSize } = outer;
    const stylesOf = (font: SegmentFont): CommonStyles => ({
      bold: font.bold ?? false,
      italic: font.italic ?? false,
      strikethrough: font.strikethrough ?? false,
      underline: font.underline,
      color: font.color,
      fontFamily: font.fontFamily ?? fontFamily,
      fontSize: font.fontSize ?? fontSize,
    });
    if (start === null) return stylesOf({});
    const [first, last] = this.#range(start, end);
    const { segments } =
      first === last ? this.slice(Math.max(first - 1, 0), Math.max(first, 1)) : this.slice(first, last);
    return segments.map(stylesOf).reduce(commonOf, undefined) ?? stylesOf({});
  }

  /**
   * Replaces a range. Without `font`, the new text gets the font of the character before it, or else of the next one.
   */
  splice(start: number, end: number, text: string, font?: SegmentFont): FormattedText {
    const [before, after] = [this.slice(0, start).segments, this.slice(end).segments];
    const neighbour = before.at(-1) ?? this.slice(0, 1).segments[0];
    if (!text) return new FormattedText([...before, ...after]);
    if (font || !before.length) return new FormattedText([...before, { ...neighbour, ...font, text }, ...after]);
    return new FormattedText([...before.slice(0, -1), { ...neighbour!, text: neighbour!.text + text }, ...after]);
  }

  /** Changes the font of a range. Characters without their own font begin with that of the cell. */
  format(start: number, end: number, change: SegmentFont, cellFont: SegmentFont): FormattedText {
    const formatted = this.slice(start, end).segments.map((segment) => ({ ...cellFont, ...segment, ...change }));
    return new FormattedText([...this.slice(0, start).segments, ...formatted, ...this.slice(end).segments]);
  }

  /**
   * Replaces all matches. Each replacement gets the font of the first character that it replaces. Empty matches are
   * ignored.
   */
  replace(search: string | RegExp, replacement: string): FormattedText {
    if (search === "") return this;
    const pattern = typeof search === "string" ? search.replace(/[\\^$.*+?()[\]{}|/-]/g, "\\$&") : search.source;
    const flags = typeof search === "string" ? "g" : [...new Set(`${search.flags}g`)].join("");
    const segments: TextSegment[] = [];
    let at = 0;
    for (const { 0: match, index } of this.plainText.matchAll(new RegExp(pattern, flags))) {
      if (!match) continue;
      segments.push(...this.slice(at, index).segments);
      if (replacement) segments.push({ ...this.slice(index, index + 1).segments[0], text: replacement });
      at = index + match.length;
    }
    return at ? new FormattedText([...segments, ...this.slice(at).segments]) : this;
  }

  #range(start: number, end = this.plainText.length): [number, number] {
    const { length } = this.plainText;
    return [start < 0 ? start + length : start, end < 0 ? end + length : end];
  }
}

function commonOf(common: CommonStyles | undefined, next: CommonStyles): CommonStyles {
  if (!common) return next;
  const shared = <Key extends "underline" | "color" | "fontFamily" | "fontSize">(key: Key) =>
    common[key] === next[key] ? common[key] : null;
  return {
    bold: common.bold && next.bold,
    italic: common.italic && next.italic,
    strikethrough: common.strikethrough && next.strikethrough,
    underline: shared("underline"),
    color: shared("color"),
    fontFamily: shared("fontFamily"),
    fontSize: shared("fontSize"),
  };
}
