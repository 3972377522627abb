/** Returns the name of TRUE or FALSE in a language. */
export function localBooleanName(value: boolean, locale: string): string {
  if (locale === "ru") return value ? "ИСТИНА" : "ЛОЖЬ";
  return value ? "TRUE" : "FALSE";
}

/** Returns the boolean with this name in a language or in English, or `undefined`. */
export function booleanNamed(text: string, locale: string): boolean | undefined {
  const name = text.toUpperCase();
  for (const value of [true, false]) {
    if (name === localBooleanName(value, locale) || name === localBooleanName(value, "en")) return value;
  }
}
