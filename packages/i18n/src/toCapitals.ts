import { type LanguageMark, languageOfText } from "./languageOfText.ts";

/** A text in capitals, of which Turkish gives "i" a dot. */
export function toCapitals(text: string, mark?: LanguageMark): string {
  return languageOfText("Latn", mark) === "tr" ? text.toLocaleUpperCase("tr") : text.toUpperCase();
}
