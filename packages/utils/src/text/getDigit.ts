/** The value of the decimal digit that a text begins with. */
export function getDigit(text: string): number | undefined {
  const digit = text.charCodeAt(0) - 48;
  return digit >= 0 && digit <= 9 ? digit : undefined;
}
