/*
 * Turns a table of known font families into two maps when the module loads: one from name to
 * record, one from lower-case name to the spelling of the table. `fallbackFamiliesOf` follows the
 * `embedFallback` links of the records from name to name until it reaches a family that ships, so
 * a chain must end at a shipped family and must not form a circle. Lookups in the first map are
 * exact, so a name in other case has to pass through `toCatalogueSpelling` first. Each row without
 * `isHidden` must appear exactly once in the two lists of names further down.
 */
import type { FontFamilyRecord, FontLicense, FontMetrics } from "./FontFamilyRecord.ts";
import { symbolFamilies } from "./symbolFamilies.ts";

/**
 * A family as a compact tuple, which is spread into a `FontFamilyRecord` below. `metrics` are in
 * font units and `descent` is negative because it lies below the baseline. They are `undefined`
 * where no numbers are given, as for "Calibri", and the record then has `metrics: undefined` too,
 * so readers must handle that. `rest` is spread last into the record, but its four fields can't
 * overwrite the ones before them.
 */
type Row = [
  name: string,
  fallback: string,
  license: FontLicense,
  metrics: [ascent: number, descent: number, lineGap: number, unitsPerEm: number] | undefined,
  rest?: Pick<FontFamilyRecord, "embedFallback" | "latinTwin" | "stretch" | "isHidden">,
];

/**
 * "Arial" and its substitute "Arimo" share this tuple, as do "Helvetica" and "Liberation Sans", so
 * replacing one by the other keeps the line height: (1854 + 434 + 67) / 2048 is about 1.15 times
 * the font size. A change here affects all four rows.
 */
const arialMetrics: Row[3] = [1854, -434, 67, 2048];
/**
 * The sum is 2355 units as for Arial, but divided differently: the ascent is 29 units smaller, so
 * the baseline sits a little higher in a line of the same height.
 */
const timesMetrics: Row[3] = [1825, -443, 87, 2048];
/**
 * The chain from "Courier New" over "Liberation Mono" to "Cousine" has these metrics at each step,
 * so it doesn't matter for line heights where the chain stops. Without a line gap, a line takes
 * 2320 / 2048, about 1.13 times the font size.
 */
const courierMetrics: Row[3] = [1705, -615, 0, 2048];
/**
 * Shared by the six "Nefa" rows, whose substitutes have other metrics: the ascent is 928 / 1000 =
 * 0.928 here, but 2034 / 2000 = 1.017 for "Commissioner".
 */
const nefaMetrics: Row[3] = [928, -244, 0, 1000];
/**
 * These differ from the metrics of the substitute "Arimo": the ascent is 1916 instead of 1854 and
 * there is no line gap. The sums are close, 2350 and 2355 units. `stretch` concerns the widths,
 * not these numbers.
 */
const narrowMetrics: Row[3] = [1916, -434, 0, 2048];
/** Other narrow fonts of this design have the same ratio of widths. */
const asNarrowArial = { embedFallback: "Arimo", stretch: 0.82 };
/**
 * Gives the `rest` of a family that is left out of the lists of fonts but still recognised in
 * documents. The substitute needs no row of its own: "PT Serif" has none, so if it doesn't ship,
 * `fallbackFamiliesOf` guesses from its name and gets "Tinos".
 */
const hiddenAs = (embedFallback: string) => ({ embedFallback, isHidden: true });

// Free families with `embedFallback` are those without an available npm package.
const rows: Row[] = [
  ["Arial", "sans-serif", "commercial", arialMetrics, { embedFallback: "Arimo" }],
  ["Arimo", "sans-serif", "free", arialMetrics],
  ["Calibri", "sans-serif", "commercial", undefined, { embedFallback: "Carlito" }],
  ["Carlito", "sans-serif", "free", [1536, -512, 452, 2048]],
  ["Comic Relief", "cursive", "free", [2160, -697, 0, 2048]],
  ["Comic Sans MS", "cursive", "commercial", [2257, -597, 0, 2048], { embedFallback: "Comic Relief" }],
  ["Commissioner", "sans-serif", "free", [2034, -412, 0, 2000]],
  ["Courier New", "monospace", "commercial", courierMetrics, { embedFallback: "Liberation Mono" }],
  ["Cousine", "monospace", "free", courierMetrics],
  ["DejaVu Sans", "sans-serif", "free", [1901, -483, 0, 2048]],
  ["EB Garamond", "serif", "free", [1007, -298, 0, 1000]],
  ["Georgia", "serif", "commercial", [1878, -449, 0, 2048], { embedFallback: "Merriweather", latinTwin: "Gelasio" }],
  ["IBM Plex Mono", "monospace", "free", [1025, -275, 0, 1000]],
  ["Inter", "sans-serif", "free", [1984, -494, 0, 2048]],
  ["Liberation Mono", "monospace", "free", courierMetrics, { embedFallback: "Cousine" }],
  ["Liberation Sans Narrow", "sans-serif", "free", narrowMetrics, asNarrowArial],
  ["Lora", "serif", "free", [1006, -274, 0, 1000]],
  ["Merriweather", "serif", "free", [983, -273, 0, 1000]],
  ["Montserrat", "sans-serif", "free", [968, -251, 0, 1000]],
  ["Noto Sans", "sans-serif", "free", [1069, -293, 0, 1000]],
  ["Noto Serif", "serif", "free", [1069, -293, 0, 1000]],
  ["Nunito", "sans-serif", "free", [1011, -353, 0, 1000]],
  ["Open Sans", "sans-serif", "free", [2189, -600, 0, 2048]],
  ["Playfair Display", "serif", "free", [1082, -251, 0, 1000]],
  ["PT Astra Sans", "sans-serif", "free", timesMetrics, { embedFallback: "PT Sans" }],
  ["PT Astra Serif", "serif", "free", timesMetrics, { embedFallback: "Tinos" }],
  ["PT Mono", "monospace", "free", [885, -235, 0, 1000]],
  ["PT Sans", "sans-serif", "free", [900, -276, 119, 1000]],
  ["Raleway", "sans-serif", "free", [940, -234, 0, 1000]],
  ["Roboto", "sans-serif", "free", [1900, -500, 0, 2048]],
  ["Roboto Condensed", "sans-serif", "free", [1900, -500, 0, 2048]],
  ["Rubik", "sans-serif", "free", [935, -250, 0, 1000]],
  ["Source Sans 3", "sans-serif", "free", [1024, -400, 0, 1000]],
  ["Source Serif 4", "serif", "free", [1036, -335, 0, 1000]],
  ["STIX Two Text", "serif", "free", [762, -238, 250, 1000]],
  ["Times New Roman", "serif", "commercial", timesMetrics, { embedFallback: "Tinos" }],
  ["Tinos", "serif", "free", timesMetrics],
  ["Verdana", '"DejaVu Sans", sans-serif', "commercial", [2059, -430, 0, 2048], { embedFallback: "DejaVu Sans" }],
  ["Zorvy Mono", "monospace", "free", [852, -308, 0, 1024], hiddenAs("Cousine")],
  ["Zorvy Sans", "sans-serif", "free", [927, -217, 33, 1024], hiddenAs("Arimo")],
  ["Zorvy Serif", "serif", "free", [913, -222, 44, 1024], hiddenAs("Tinos")],
  ["Nefa Display", "sans-serif", "owned", nefaMetrics, hiddenAs("Commissioner")],
  ["Nefa Display Cond", "sans-serif", "owned", nefaMetrics, hiddenAs("Roboto Condensed")],
  ["Nefa Display Wide", "sans-serif", "owned", nefaMetrics, hiddenAs("Montserrat")],
  ["Nefa Text", "sans-serif", "owned", nefaMetrics, hiddenAs("Commissioner")],
  ["Nefa Text Cond", "sans-serif", "owned", nefaMetrics, hiddenAs("Roboto Condensed")],
  ["Nefa Text Wide", "sans-serif", "owned", nefaMetrics, hiddenAs("Montserrat")],

  // Hidden in lists of fonts, but common in documents.
  ["Arial Narrow", "sans-serif", "commercial", narrowMetrics, { ...asNarrowArial, isHidden: true }],
  ["Cambria", "serif", "commercial", [1946, -455, 0, 2048], { ...hiddenAs("PT Serif"), latinTwin: "Caladea" }],
  ["Consolas", "monospace", "commercial", [1521, -527, 350, 2048], hiddenAs("Cousine")],
  ["Courier", "monospace", "commercial", courierMetrics, hiddenAs("Cousine")],
  ["Helvetica", "sans-serif", "commercial", arialMetrics, hiddenAs("Arimo")],
  ["Liberation Sans", "sans-serif", "free", arialMetrics, hiddenAs("Arimo")],
  ["Liberation Serif", "serif", "free", timesMetrics, hiddenAs("Tinos")],
  ["Segoe UI", "sans-serif", "commercial", [2210, -514, 0, 2048], hiddenAs("Open Sans")],
  ["Symbol", "sans-serif", "commercial", undefined, hiddenAs("Tinos")],
  ["Tahoma", "sans-serif", "commercial", [2049, -423, 0, 2048], hiddenAs("DejaVu Sans Condensed")],
  ["Times", "serif", "commercial", timesMetrics, hiddenAs("Tinos")],
  ["Webdings", "sans-serif", "commercial", undefined, hiddenAs("Arimo")],
  ["Wingdings", "sans-serif", "commercial", undefined, hiddenAs("Arimo")],
];

/** The known font families, by their names in documents. */
export const fontCatalogue: ReadonlyMap<string, FontFamilyRecord> = new Map(
  rows.map(([name, fallback, license, metrics, rest]) => [
    name,
    { name, fallback, license, metrics: metrics && toMetrics(metrics), ...rest },
  ]),
);

/** Symbol families are only recognised by their exact names. */
const spellings = new Map(
  rows.filter(([name]) => !symbolFamilies.has(name)).map(([name]) => [name.toLowerCase(), name]),
);

/**
 * Returns the name of a family in the spelling of the catalogue. CSS ignores the case of family names, so faces that
 * were loaded for "calibri" would also be used for "Calibri".
 */
export function toCatalogueSpelling(name: string): string {
  // "COURIER new" becomes "Courier New". Unknown names are returned as they came, and so is
  // "symbol", which has no entry in `spellings` and therefore isn't treated as the symbol family
  // "Symbol". Only whole names match: "arial black" stays as it is, although "Arial" has a row.
  return spellings.get(name.toLowerCase()) ?? name;
}

/** Returns the name of a family for statistics, which must not contain names of the user's own fonts. */
export function toCatalogueFamilyName(name: string): string {
  // The comparison is exact, so "calibri" counts as "Other" unless it has been converted to the
  // catalogue's spelling before.
  return fontCatalogue.has(name) ? name : "Other";
}

/** The properties of a family that isn't in the catalogue. */
export const unknownFamily: FontFamilyRecord = {
  name: "unknown",
  fallback: "sans-serif",
  license: "unknown",
  embedFallback: "Arimo",
  isUnknown: true,
};

/** The first families in lists of fonts, in this order. */
export const primaryFamilies: readonly string[] = [
  "Arial",
  "Calibri",
  "Comic Sans MS",
  "Commissioner",
  "Courier New",
  "Georgia",
  "Montserrat",
  "PT Astra Sans",
  "PT Astra Serif",
  "PT Mono",
  "Roboto",
  "Times New Roman",
  "Verdana",
  "Lora",
  "EB Garamond",
  "IBM Plex Mono",
  "Inter",
  "Noto Sans",
  "Noto Serif",
  "Nunito",
  "Open Sans",
  "Playfair Display",
  "Raleway",
  "Roboto Condensed",
  "Rubik",
  "Source Sans 3",
  "Source Serif 4",
  "STIX Two Text",
];

/** The other families in lists of fonts. Most of them replace a commercial one. */
export const substituteFamilies: readonly string[] = [
  "Arimo",
  "Tinos",
  "Cousine",
  "Carlito",
  "Merriweather",
  "Comic Relief",
  "Liberation Sans Narrow",
  "Liberation Mono",
  "DejaVu Sans",
  "PT Sans",
];

/**
 * Must stay a function declaration, or be moved up: `fontCatalogue` calls it while the module is
 * still being evaluated, and a `const` in this place couldn't be used yet. Callers have to exclude
 * `undefined` first, as the tuple is destructured at once.
 */
function toMetrics([ascent, descent, lineGap, unitsPerEm]: NonNullable<Row[3]>): FontMetrics {
  // Values keep their units and signs, so they mean something only in relation to `unitsPerEm`:
  // 1854 of 2048 is an ascent of about 0.905 times the font size.
  return { ascent, descent, lineGap, unitsPerEm };
}
