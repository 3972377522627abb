import { isNarrowName, stripFaceWords } from "./faceNames.ts";
import { fontCatalogue, unknownFamily } from "./fontCatalogue.ts";
import { symbolFamilies } from "./symbolFamilies.ts";

export type FontKind = "serif" | "sans-serif" | "monospace";

const substitutes: Readonly<Record<FontKind, string>> = {
  serif: "Tinos",
  "sans-serif": unknownFamily.embedFallback!,
  monospace: "Cousine",
};

/**
 * Returns the shipped families that draw the text of a family which isn't installed. Each is used for characters that
 * the previous ones lack. If `kind` is `undefined`, it is derived from the name.
 */
export function fallbackFamiliesOf(name: string, ships: (family: string) => boolean, kind?: FontKind): string[] {
  const own = standIns(name, ships, kind);
  // Both families support all languages with Latin, Cyrillic or Greek script.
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

/** Returns the most similar family for one that isn't in the catalogue. */
function guessFamily(name: string, kind: FontKind | undefined): string {
  if (isNarrowName(name) && (!kind || kind === "sans-serif")) return "Roboto Condensed";
  const family = stripFaceWords(name);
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
