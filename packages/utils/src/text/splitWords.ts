/** Splits an identifier into its words, at "-", "_", spaces and capitals: "HTMLParserNode" has three. */
export function splitWords(text: string): string[] {
  return text
    .replace(/([a-z\d])(?=[A-Z])|([A-Z])(?=[A-Z][a-z])/g, "$& ")
    .split(/[-_ ]+/)
    .filter(Boolean);
}
