import type { FontFamilyRecord } from "./FontFamilyRecord.ts";
import { isUnrestricted } from "./licenses.ts";
import { isItalic, type StyleKey, styleKeys } from "./styleKey.ts";

/** A set of faces that can be loaded together: a single one, those that a renderer needs first, or all. */
export type PresetName = StyleKey | "default" | "all";

const withoutItalics: ReadonlySet<string> = new Set([
  "Comic Relief",
  "Commissioner",
  "Nefa Display",
  "Nefa Display Cond",
  "Nefa Display Wide",
]);

export function isConcretePreset(name: PresetName): name is StyleKey {
  return name !== "default" && name !== "all";
}

/** Returns the presets of a family that may be shipped with the program; an empty array for others. */
export function presetsOf(record: Pick<FontFamilyRecord, "name" | "license">): PresetName[] {
  if (!isUnrestricted(record)) return [];
  if (record.name === "PT Mono") return ["normal_400", "default"];
  return [...styleKeys.filter((key) => !isItalic(key) || !withoutItalics.has(record.name)), "default"];
}
