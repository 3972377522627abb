import { isNarrowName, withoutFaceWords } from "./faceNames.ts";
import { fontCatalogue, unknownFamily } from "./fontCatalogue.ts";
import { symbolFamilies } from "./symbolFamilies.ts";

/**
 * The families, among those that ship, which draw the text of a family where it isn't installed. Each draws what the
 * ones before it have no letters for.
 */
export function drawnFamilies(name: string, ships: (family: string) => boolean): string[] {
  const own = standIns(name, ships);
  // These two have the letters of all languages that are written in Latin, Cyrillic or Greek.
  const letters = fontCatalogue.get(name)?.fallback === "serif" || own.includes("Tinos") ? "Tinos" : "Arimo";
  const signs = symbolFamilies.has(name) ? ["DejaVu Sans", "Noto Sans Symbols 2"] : ["DejaVu Sans"];
  return [...new Set([...own, letters, ...signs])];
}

function standIns(name: string, ships: (family: string) => boolean): string[] {
  if (ships(name)) return [name];
  const { embedFallback = guessFamily(name), latinTwin } = fontCatalogue.get(name) ?? {};
  const families = standIns(embedFallback, ships);
  return latinTwin ? [latinTwin, ...families] : families;
}

/** The nearest family to one that nothing is known of but its name. */
function guessFamily(name: string): string {
  if (isNarrowName(name)) return "Roboto Condensed";
  const family = withoutFaceWords(name);
  if (family && family !== name) return family;
  if (/mono(?!type)|monaco|menlo|consol|courier|typewriter|\bcode\b/i.test(name)) return "Cousine";
  const isSerif =
    /serif|roman|times|antiqua|garamond|century|book|palatino|minion|baskerville|goudy|cambria|constantia|corsiva/i.test(
      name,
    );
  return isSerif && !/sans|gothic/i.test(name) ? "Tinos" : unknownFamily.embedFallback!;
}
