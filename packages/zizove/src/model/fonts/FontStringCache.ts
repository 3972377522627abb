import type { RunStylingProps } from "../properties/RunStylingProps.ts";
import { type CharacterStyleSource, FontString } from "./FontString.ts";

/** The properties of a run, as a record or as its data. */
export type RunProps = {
  readonly [Key in keyof RunStylingProps]?: RunStylingProps[Key] extends object | undefined
    ? { readonly [Inner in keyof NonNullable<RunStylingProps[Key]>]?: NonNullable<RunStylingProps[Key]>[Inner] }
    : RunStylingProps[Key];
};

/**
 * Shares one `FontString` between all runs with the same direct formatting, among runs that inherit the same
 * formatting. This is a tree: each property that is set leads to the next node, and unset properties are skipped.
 */
export class FontStringCache {
  readonly #next: (Map<unknown, FontStringCache> | undefined)[] = [];
  #fontString: FontString | undefined;

  /**
   * Returns the resolved formatting of a run with the direct formatting `own`. If it isn't cached yet, it is read from
   * `run.styles`, which also include inherited formatting.
   */
  get(own: RunProps | undefined, run: { readonly styles: CharacterStyleSource }): FontString {
    const place = own ? this.#find(own) : this;
    return (place.#fontString ??= new FontString(run.styles));
  }

  /** Must include every property that `FontString` reads. */
  #find(own: RunProps): FontStringCache {
    const { rFonts, sz, b, i, vertAlign, strike, spacing, caps, vanish, noProof, lang, color, u, shd } = own;
    const { w, position, bdr } = own;
    let place: FontStringCache = this;
    if (rFonts) place = place.#step(0, fontKey(rFonts));
    if (sz !== undefined) place = place.#step(1, sz);
    if (b !== undefined) place = place.#step(2, b);
    if (i !== undefined) place = place.#step(3, i);
    if (vertAlign !== undefined) place = place.#step(4, vertAlign);
    if (strike !== undefined) place = place.#step(5, strike);
    if (spacing !== undefined) place = place.#step(6, spacing);
    if (caps !== undefined) place = place.#step(7, caps);
    if (vanish !== undefined) place = place.#step(8, vanish);
    if (noProof !== undefined) place = place.#step(9, noProof);
    if (lang !== undefined) place = place.#step(10, typeof lang === "string" ? lang : JSON.stringify(lang));
    if (color) place = place.#step(11, colorKey(color));
    if (u) place = place.#step(12, u.val).#step(13, colorKey(u));
    if (shd) place = place.#step(14, shd.val).#step(15, shd.fill).#step(16, colorKey(shd));
    if (w !== undefined) place = place.#step(17, w);
    if (position !== undefined) place = place.#step(18, position);
    if (bdr) place = place.#step(19, bdr.val).#step(20, bdr.sz).#step(21, colorKey(bdr));
    return place;
  }

  #step(property: number, value: unknown): FontStringCache {
    const values = (this.#next[property] ??= new Map());
    let place = values.get(value);
    if (!place) values.set(value, (place = new FontStringCache()));
    return place;
  }
}

function fontKey({ hAnsi, ascii, hAnsiTheme, asciiTheme }: NonNullable<RunProps["rFonts"]>): string | undefined {
  return hAnsiTheme || asciiTheme ? `${hAnsiTheme} ${hAnsi} ${asciiTheme} ${ascii}` : hAnsi || ascii;
}

function colorKey({ color, themeColor, themeTint, themeShade }: NonNullable<RunProps["color"]>): string | undefined {
  return themeColor ? `${color} ${themeColor} ${themeTint} ${themeShade}` : color;
}
