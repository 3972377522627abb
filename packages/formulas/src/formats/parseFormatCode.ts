import type { FormatItem } from "./FormatItem.ts";

/**
 * The first matching pattern determines the item. Its value is the pattern's group or, without one, the whole match.
 */
const ITEM_PATTERNS: readonly (readonly [FormatItem["type"], RegExp])[] = [
  ["text", /"([^"]*)"?/y],
  ["text", /\\(.)/suy],
  ["space", /_(.)/suy],
  ["align", /\*(.)/suy],
  ["elapsed", /\[(h+|m+|s+)\]/iy],
  ["code", /\[\$([^\]]*)\]/y],
  ["meta", /\[([^\]]*)\]/y],
  ["general", /general/iy],
  ["exponent", /e[+-]/iy],
  ["date", /am\/pm|a\/p|y+|m+|d+|h+|s+/iy],
  ["numeric", /[0#?][0#?,]*|(?<=[0#?] *\/ *)[1-9]\d*/y],
  ["point", /\./y],
  ["percent", /%/y],
  ["fraction", /\//y],
  ["text-format", /@/y],
  ["text", /./suy],
];

/**
 * Parses a number format to the items of its sections. Characters without a meaning represent themselves, so any string
 * is valid.
 */
export function parseFormatCode(code: string): FormatItem[][] {
  const sections: FormatItem[][] = [[]];
  for (let at = 0; at < code.length; ) {
    if (code[at] === ";") {
      sections.push([]);
      at++;
      continue;
    }
    for (const [type, pattern] of ITEM_PATTERNS) {
      pattern.lastIndex = at;
      const match = pattern.exec(code);
      if (!match) continue;
      sections.at(-1)!.push({ type, value: match[1] ?? match[0] });
      at = pattern.lastIndex;
      break;
    }
  }
  return sections;
}
