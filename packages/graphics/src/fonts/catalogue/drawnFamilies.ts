import { isNarrowName, withoutFaceWords } from "./faceNames.ts";
import { fontCatalogue, unknownFamily } from "./fontCatalogue.ts";
import { symbolFamilies } from "./symbolFamilies.ts";

export type FontKind = "serif" | "sans-serif" | "monospace";

const substitutes: Readonly<Record<FontKind, string>> = {
  serif: "Tinos",
  "sans-serif": unknownFamily.embedFallback!,
  monospace: "Cousine",
};

/**
 * The families, among those that ship, which draw the text of a family where it isn't installed. Each draws what the
 * ones before it have no letters for. The name decides on the kind of the substitute if `kind` isn't known.
 */
export function drawnFamilies(name: string, ships: (family: string) => boolean, kind?: FontKind): string[] {
  const own = standIns(name, ships, kind);
  // These two have the letters of all languages that are written in Latin, Cyrillic or Greek.
  const letters = fontCatalogue.get(name)?.fallback === "serif" || own.includes("Tinos") ? "Tinos" : "Arimo";
  const signs = symbolFamilies.has(name) ? ["DejaVu Sans", "Noto Sans Symbols 2"] : ["DejaVu Sans"];
  return [...new Set([...own, letters, ...signs])];
}

function standIns(name: string, ships: (family: string) => boolean, kind?: FontKind): string[] {
  if (ships(name)) return [name];
  const { embedFallback = guessFamily(name, kind), latinTwin } = fontCatalogue.get(name) ?? {};
  const families = standIns(embedFallback, ships, kind);
  return latinTwin ? [latinTwin, ...families] : families;
}

/** Returns the nearest family to one that the catalogue lacks. */
function guessFamily(name: string, kind: FontKind | undefined): string {
  if (isNarrowName(name) && (!kind || kind === "sans-serif")) return "Roboto Condensed";
  const family = withoutFaceWords(name);
  if (family && family !== name) return family;
  return substitutes[kind ?? guessKind(name)];
}

function guessKind(name: string): FontKind {
  if (/mono(?!type)|monaco|menlo|consol|courier|typewriter|\bcode\b/i.test(name)) return "monospace";
  const isSerif =
    /serif|roman|times|antiqua|garamond|century|book|palatino|minion|baskerville|goudy|cambria|constantia|corsiva/i.test(
      name,
    );
  return isSerif && !/sans|gothic/i.test(name) ? "serif" : "sans-serif";
}
