/** How TRUE and FALSE are shown to a user of a language. */
export function localBooleanName(value: boolean, locale: string): string {
  if (locale === "ru") return value ? "ИСТИНА" : "ЛОЖЬ";
  return value ? "TRUE" : "FALSE";
}

/** What a text says as a boolean, in a user's language or in English. */
export function booleanNamed(text: string, locale: string): boolean | undefined {
  const name = text.toUpperCase();
  for (const value of [true, false]) {
    if (name === localBooleanName(value, locale) || name === localBooleanName(value, "en")) return value;
  }
}
