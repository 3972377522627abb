/*
 * Checks `findFaces` against the real catalogue and the shipped font files: which face is chosen
 * for a name, and whether the files contain the needed glyphs. `setFontKinds` changes state that
 * the module keeps between tests, so a test that calls it must reset it at its end.
 */
import { readFileSync } from "node:fs";
import { create, type Font } from "fontkit";
import { expect, test } from "vitest";
import { fontCatalogue, primaryFamilies, substituteFamilies } from "../catalogue/fontCatalogue.ts";
import type { StyleKey } from "../catalogue/styleKey.ts";
import { toUnicodeSymbols } from "../catalogue/symbolFamilies.ts";
import { findFaces, setFontKinds } from "./findFaces.ts";

test("every family is drawn with shipped files", () => {
  // "PT Mono" has one face, so bold italic text needs both adjustments. "Arial Black" loses no
  // word that leads to a bold family; its name alone turns `normal_400` into `normal_700`.
  // "Century Gothic" would count as serif for "century", but "gothic" overrules that. "Bold" has
  // nothing left without its face word, so its kind is guessed.
  const cases: [family: string, key: StyleKey, drawn: string][] = [
    ["Times New Roman", "italic_700", "Tinos italic_700"],
    ["Courier New", "normal_400", "Cousine normal_400"],
    ["Georgia", "normal_400", "Gelasio normal_400, Merriweather normal_400"],
    ["Cambria", "normal_700", "Caladea normal_700, PT Serif normal_700"],
    ["Verdana", "italic_400", "DejaVu Sans italic_400"],
    ["PT Serif", "normal_400", "PT Serif normal_400"],
    ["PT Mono", "italic_700", "PT Mono normal_400 slanted emboldened"],
    ["Comic Sans MS", "italic_700", "Comic Relief normal_700 slanted"],
    ["Arial Black", "normal_400", "Arimo normal_700"],
    ["Arial Narrow", "normal_400", "Arimo normal_400"],
    ["Myriad Condensed", "normal_400", "Roboto Condensed normal_400"],
    ["Roboto Medium Italic", "italic_400", "Roboto italic_400"],
    ["Book Antiqua", "normal_400", "Tinos normal_400"],
    ["Century Gothic", "normal_400", "Arimo normal_400"],
    ["Lucida Console", "normal_400", "Cousine normal_400"],
    ["Menlo", "normal_400", "Cousine normal_400"],
    ["Monotype Corsiva", "normal_400", "Tinos normal_400"],
    ["Cambria Math", "normal_400", "Tinos normal_400"],
    ["宋体", "normal_400", "Arimo normal_400"],
    ["Bold", "normal_400", "Arimo normal_700"],
  ];
  // Leaves out the general fallbacks at the end of the list. A family with a `latinTwin` shows two
  // faces, since the twin comes before the actual substitute.
  const describeFaces = (family: string, key: StyleKey) =>
    findFaces(family, key)
      .slice(0, fontCatalogue.get(family)?.latinTwin ? 2 : 1)
      .map(
        (face) =>
          `${face.family} ${face.key}${face.needsSlant ? " slanted" : ""}${face.needsWeight ? " emboldened" : ""}`,
      )
      .join(", ");
  expect(cases.map(([family, key]) => [family, key, describeFaces(family, key)])).toEqual(cases);
});

test("the kind of font in a file determines the substitute of an unknown family", () => {
  const drawn = () =>
    ["Frutiger 55 Roman", "Sylfaen", "Sylfaen Bold", "Terminal", "Roboto Medium", "Arial"].map(
      (family) => findFaces(family, "normal_400")[0]!.family,
    );
  // Only the names count here: "Roman" makes the first one serif.
  expect(drawn()).toEqual(["Tinos", "Arimo", "Arimo", "Arimo", "Roboto", "Arimo"]);
  const kinds = { "Frutiger 55 Roman": "sans-serif", Sylfaen: "serif", "Sylfaen Bold": "serif" } as const;
  setFontKinds({ ...kinds, Terminal: "monospace", "Roboto Medium": "serif", Arial: "serif" });
  // A declared kind overrides the guess from the name, but neither a row of the catalogue nor a
  // family found by removing face words: "Arial" and "Roboto Medium" keep their substitutes
  // although they are declared as serif.
  expect(drawn()).toEqual(["Arimo", "Tinos", "Tinos", "Cousine", "Roboto", "Arimo"]);
  setFontKinds();
});

test("every family can draw Russian, Kazakh and Turkish letters and currency symbols, and symbol families their symbols", () => {
  // Returns the characters that none of the faces contains. One face with the glyph is enough, as
  // each face fills the gaps of the previous ones.
  const lacking = (family: string, text: string) => {
    const fonts = findFaces(family, "italic_700").map(({ file }) => create(readFileSync(file.path)) as Font);
    return [...text].filter((sign) => !fonts.some((font) => font.hasGlyphForCodePoint(sign.codePointAt(0)!)));
  };
  for (const family of fontCatalogue.keys()) expect(lacking(family, "яЁәҒқңөұүһіğşıİ₽₸№☑"), family).toEqual([]);
  const signs: [family: string, text: string, plain: string][] = [
    ["Symbol", "a \uF0B3 \xB1●", "α ≥ ±●"],
    ["Wingdings", "\uF0FC\uF0E0J\uF0D8", "✓🡪☺➢"],
    ["Arial", "a\xB3", "a\xB3"],
  ];
  for (const [family, text, plain] of signs) {
    expect(toUnicodeSymbols(text, family)).toBe(plain);
    expect(lacking(family, plain)).toEqual([]);
  }
});

test("lists of fonts contain every visible family once", () => {
  const offered = [...fontCatalogue.values()].filter((record) => !record.isHidden).map((record) => record.name);
  // Sorting removes the display order from the comparison, while a name that is missing, hidden or
  // listed twice still makes it fail.
  expect([...primaryFamilies, ...substituteFamilies].sort()).toEqual(offered.sort());
});
