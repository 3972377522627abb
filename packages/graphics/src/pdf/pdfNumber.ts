/** A number as PDF pages write it: never with an exponent, and no longer than can be seen. */
export function pdfNumber(value: number, digits = 3): string {
  const scale = 10 ** digits;
  const rounded = Math.round(value * scale) / scale;
  // Below this, numbers would be written with an exponent.
  return Math.abs(rounded) < 1e-6 ? "0" : String(rounded);
}
