import { fontRegistry, primaryFamilies, substituteFamilies } from "@zorvy/graphics";

let offered: readonly string[] | undefined;

/**
 * Returns the font families to choose from: those that every system can show, with their own or a substitute font, and
 * free fonts that are installed.
 */
export function listAvailableFonts(): readonly string[] {
  offered ??= [...primaryFamilies, ...substituteFamilies].filter(isOffered).sort();
  return offered;
}

function isOffered(name: string): boolean {
  const { meta, isAvailable } = fontRegistry.getFont(name);
  return meta.license !== "free" || isAvailable;
}
