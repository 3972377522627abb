/** Formats a number for a PDF page: without an exponent, and with limited precision. */
export function pdfNumber(value: number, digits = 3): string {
  const scale = 10 ** digits;
  const rounded = Math.round(value * scale) / scale;
  // JavaScript formats smaller numbers with an exponent.
  return Math.abs(rounded) < 1e-6 ? "0" : String(rounded);
}
