import { primaryFamilies, substituteFamilies } from "@zorvy/graphics";

/** The families that every machine can show, by their own files or by stand-ins. */
export const offeredFonts: readonly string[] = [...new Set([...primaryFamilies, ...substituteFamilies])].sort();
