/**
 * A key of a US keyboard: the characters that it types without and with Shift, and its Windows key code, which the
 * browser needs for editing commands.
 */
export interface UsKey {
  code: string;
  plain: string;
  shifted: string;
  number: number;
}

const NAMED_NUMBERS: Readonly<Record<string, number>> = {
  Backspace: 8,
  Tab: 9,
  Enter: 13,
  Escape: 27,
  PageUp: 33,
  PageDown: 34,
  End: 35,
  Home: 36,
  ArrowLeft: 37,
  ArrowUp: 38,
  ArrowRight: 39,
  ArrowDown: 40,
  Insert: 45,
  Delete: 46,
  ContextMenu: 93,
  ...Object.fromEntries(Array.from({ length: 12 }, (_, index) => [`F${index + 1}`, 112 + index])),
};

const SIGNS: readonly [code: string, signs: string, number: number][] = [
  ["Space", "  ", 32],
  ["Semicolon", ";:", 186],
  ["Equal", "=+", 187],
  ["Comma", ",<", 188],
  ["Minus", "-_", 189],
  ["Period", ".>", 190],
  ["Slash", "/?", 191],
  ["Backquote", "`~", 192],
  ["BracketLeft", "[{", 219],
  ["Backslash", "\\|", 220],
  ["BracketRight", "]}", 221],
  ["Quote", "'\"", 222],
  ["NumpadAdd", "++", 107],
  ["NumpadSubtract", "--", 109],
  ["Numpad0", "00", 96],
  ["NumpadDecimal", "..", 110],
];

const KEYS: readonly UsKey[] = [
  ...[..."ABCDEFGHIJKLMNOPQRSTUVWXYZ"].map((letter) => ({
    code: `Key${letter}`,
    plain: letter.toLowerCase(),
    shifted: letter,
    number: letter.charCodeAt(0),
  })),
  ...[...")!@#$%^&*("].map((shifted, digit) => ({
    code: `Digit${digit}`,
    plain: `${digit}`,
    shifted,
    number: 48 + digit,
  })),
  ...SIGNS.map(([code, signs, number]) => ({ code, plain: signs[0]!, shifted: signs[1]!, number })),
  ...Object.entries(NAMED_NUMBERS).map(([code, number]) => ({ code, plain: code, shifted: code, number })),
];

/** Returns the key with this code: "KeyS", "Enter". */
export function keyForCode(code: string): UsKey {
  const key = KEYS.find((key) => key.code === code);
  if (!key) throw new Error(`There is no key "${code}"`);
  return key;
}

/** Returns the key that types a character, if the US keyboard has one. */
export function keyForCharacter(character: string): UsKey | undefined {
  return KEYS.find(({ plain, shifted }) => plain === character || shifted === character);
}
