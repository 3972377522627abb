import { fontRegistry, primaryFamilies, substituteFamilies } from "@zorvy/graphics";

let offered: readonly string[] | undefined;

/**
 * The families that lists offer: those that every machine can show, by their own files or by stand-ins, and of the free
 * ones that no package carries those that the user has.
 */
export function offeredFonts(): readonly string[] {
  offered ??= [...primaryFamilies, ...substituteFamilies].filter(isOffered).sort();
  return offered;
}

function isOffered(name: string): boolean {
  const { meta, isAvailable } = fontRegistry.getFont(name);
  return meta.license !== "free" || isAvailable;
}
