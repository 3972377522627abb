/** Whether the text of a cell is a formula. "=" alone isn't. */
export function isFormulaText(text: string): boolean {
  return text.length > 1 && beginsFormula(text);
}

/** Whether text that is being typed may become a formula. "=" alone may. */
export function beginsFormula(text: string): boolean {
  return text.startsWith("=");
}
