/** Whether a cell's text is a formula. "=" alone is a text like any other. */
export function isFormulaText(text: string): boolean {
  return text.length > 1 && beginsFormula(text);
}

/** Whether what a user is typing becomes a formula. "=" alone may go on as one. */
export function beginsFormula(text: string): boolean {
  return text.startsWith("=");
}
