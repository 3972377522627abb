export type Rgb = [red: number, green: number, blue: number];

/** Returns the channels of a colour of three or six hex digits, with or without "#", or black for any other string. */
export function hexToRgb(text: string): Rgb {
  const digits = text.startsWith("#") ? text.slice(1) : text;
  if (digits.length !== 3 && digits.length !== 6) return [0, 0, 0];
  const hex = digits.length === 3 ? digits.replace(/./gs, "$&$&") : digits;
  if (/^[\da-f]{6}$/i.test(hex)) {
    const number = Number.parseInt(hex, 16);
    return [number >> 16, (number >> 8) & 255, number & 255];
  }
  // A malformed colour keeps its valid channels, as long as each has at least one digit.
  const channels = [0, 2, 4].map((index) => Number.parseInt(hex.slice(index, index + 2), 16));
  return channels.some(Number.isNaN) ? [0, 0, 0] : (channels.map((channel) => Math.abs(channel)) as Rgb);
}

/** Returns channels of 0 to 255 as six lowercase hex digits, without "#". */
export function rgbToHex(red: number, green: number, blue: number): string {
  return ((1 << 24) + (red << 16) + (green << 8) + blue).toString(16).slice(1);
}
