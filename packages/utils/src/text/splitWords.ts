/** Splits a name into its words, at "-", "_" and spaces and where capitals begin one: "HTMLParserNode" has three. */
export function splitWords(text: string): string[] {
  return text
    .replace(/([a-z\d])(?=[A-Z])|([A-Z])(?=[A-Z][a-z])/g, "$& ")
    .split(/[-_ ]+/)
    .filter(Boolean);
}
