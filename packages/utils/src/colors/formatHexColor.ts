/**
 * Brings a colour into the form "#RRGGBB". One digit stands for all six and three for a pair each; other lengths are
 * filled with "0" or cut. What is not hexadecimal gives the fallback.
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
