/** Orders keys: those that read as numbers first, by their value, then the others by their characters. */
export function stringNaturalCompare(a: string, b: string): number {
  const aIsNumber = isNumeric(a);
  if (aIsNumber !== isNumeric(b)) return aIsNumber ? -1 : 1;
  const difference = aIsNumber ? Number(a) - Number(b) : 0;
  return difference || (a === b ? 0 : a < b ? -1 : 1);
}

function isNumeric(text: string): boolean {
  // Most keys are names: their first character tells without parsing.
  return text.charCodeAt(0) < 58 && !Number.isNaN(Number(text));
}
