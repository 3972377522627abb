/**
 * Returns a colour in the form "#RRGGBB". A single digit is repeated six times, and each of three digits twice; other
 * lengths are padded with "0" or cut. If `text` isn't hexadecimal, the result is `fallback`.
 */
export function formatHexColor(text: string, fallback = "#000000"): string {
  let digits = withoutHash(text);
  if (digits.length === 1) digits = digits.repeat(6);
  else if (digits.length === 3) digits = digits.replace(/./gs, "$&$&");
  else digits = digits.padEnd(6, "0").slice(0, 6);
  return `#${/^[\da-f]{6}$/i.test(digits) ? digits : withoutHash(fallback)}`.toUpperCase();
}

function withoutHash(text: string): string {
  return text.startsWith("#") ? text.slice(1) : text;
}
