import { caseInsensitivePattern } from "@zorvy/i18n";

const SPECIAL = /[.*+?^${}()|[\]\\]/g;

/** Whether a string must be treated as a pattern: "*" matches any text, "?" any character, and "~" escapes both. */
export function hasWildcards(text: string): boolean {
  return /[*?~]/.test(text);
}

/**
 * Returns a case-insensitive regular expression for a pattern. It matches whole strings or, if `isWhole` is `false`,
 * any part of them.
 */
export function wildcardRegExp(pattern: string, isWhole = true): RegExp {
  const pieces = [""];
  for (const [piece] of pattern.matchAll(/~[*?~]|./gs)) {
    if (piece === "*") pieces.push("");
    else pieces[pieces.length - 1] += piece === "?" ? "." : piece.at(-1)!.replace(SPECIAL, "\\$&");
  }
  const [first, ...others] = pieces;
  const last = isWhole ? others.pop() : undefined;
  // Each piece is matched at its first occurrence without backtracking, which could take exponential time.
  const middle = others.map((piece, at) => `(?=(.*?${piece}))\\${at + 1}`).join("");
  const source = isWhole ? `^${first}${middle}${last === undefined ? "" : `.*${last}`}$` : first + middle;
  return new RegExp(caseInsensitivePattern(source), "s");
}
