/** Returns the value of the first character if it is a decimal digit. */
export function getDigit(text: string): number | undefined {
  const digit = text.charCodeAt(0) - 48;
  return digit >= 0 && digit <= 9 ? digit : undefined;
}
