import { getLocale } from "@zorvy/i18n";

/** Returns the first letters of the first two words of a name. */
export function initialsOf(name: string): string {
  return (name.match(/(?<![\p{L}\p{M}\p{N}])[\p{L}\p{N}]/gu) ?? []).slice(0, 2).join("").toLocaleUpperCase(getLocale());
}
