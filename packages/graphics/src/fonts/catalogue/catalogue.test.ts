/*
 * Checks the helpers that read weights and widths from face names, and the consistency of the font
 * catalogue with its presets, licences and `panose` table.
 */
import { expect, it } from "vitest";
import {
  roundWeight,
  stretchFromName,
  stripItalic,
  stripStretchKeywords,
  stripWeightKeywords,
  weightFromName,
  weightKeywordOf,
  weightOf,
} from "./faceKeywords.ts";
import { fontCatalogue, toCatalogueFamilyName, unknownFamily } from "./fontCatalogue.ts";
import { isRestricted, isUnrestricted } from "./licenses.ts";
import { panose } from "./panose.ts";
import { isConcretePreset, presetsOf } from "./presets.ts";

it.each([
  ["Roboto Heavy", 800, undefined, "Roboto", "Roboto Heavy"],
  ["Inter SemiBold Italic", 600, undefined, "Inter  Italic", "Inter SemiBold Italic"],
  ["Nefa Text Wide", undefined, "expanded", "Nefa Text Wide", "Nefa Text"],
  ["Nefa Display Cond", undefined, "condensed", "Nefa Display Cond", "Nefa Display"],
  ["Roboto Regular", undefined, undefined, "Roboto Regular", "Roboto Regular"],
])("reads weight and width from the face name %s", (name, weight, stretch, withoutWeight, withoutStretch) => {
  // "Heavy" is another name of "extrabold", hence 800, while "Regular" is no keyword. Only the
  // ends are trimmed, so a word removed from the middle leaves two spaces.
  expect([weightFromName(name), stretchFromName(name)]).toEqual([weight, stretch]);
  expect([stripWeightKeywords(name), stripStretchKeywords(name)]).toEqual([withoutWeight, withoutStretch]);
});

it("converts between weights and their names", () => {
  // `weightOf` only knows exact CSS names, so "heavy" and "Bold" get the normal weight.
  // "constructor" makes sure that inherited properties aren't taken for weights.
  expect(["bold", "heavy", "Bold", "constructor"].map(weightOf)).toEqual([700, 400, 400, 400]);
  // Halves are rounded up, so 650 becomes 700. 20 is rounded to 0 and then raised to 100, and 1200
  // is lowered to 900.
  expect([650, 649, 20, 1200].map(roundWeight)).toEqual([700, 600, 100, 900]);
  expect(weightKeywordOf(450)).toBe("medium");
  expect(stripItalic("Inter ITALIC")).toBe("Inter");
});

it("returns the faces of the families that can be shipped", () => {
  const presets = (name: string) => presetsOf(fontCatalogue.get(name)!);
  expect([presets("Arial"), presets("PT Mono")]).toEqual([[], ["normal_400", "default"]]);
  expect(presets("Commissioner").filter(isConcretePreset)).toEqual(["normal_400", "normal_700"]);
  // `isRestricted` accepts a licence or a whole family, and `unknownFamily` must count as
  // restricted.
  expect([isRestricted("commercial"), isRestricted(unknownFamily), isUnrestricted("owned")]).toEqual([
    true,
    true,
    true,
  ]);
});

it("contains families by their exact names", () => {
  expect(["Arial", "arial"].map(toCatalogueFamilyName)).toEqual(["Arial", "Other"]);
  // A `panose` entry must use the catalogue's exact spelling, as a lookup with another case fails,
  // and must have a length of ten.
  for (const [family, digits] of panose) expect([fontCatalogue.has(family), digits.length]).toEqual([true, 10]);
});
