import { inAnyCase } from "@zorvy/i18n";

const SPECIAL = /[.*+?^${}()|[\]\\]/g;

/**
 * Whether a text has to be read as a pattern: "*" stands for any text, "?" for a character, and "~" before either for
 * itself.
 */
export function hasWildcards(text: string): boolean {
  return /[*?~]/.test(text);
}

/** What finds the whole texts that a pattern means, or those that have it somewhere, in any letter case. */
export function wildcardPattern(pattern: string, isWhole = true): RegExp {
  const pieces = [""];
  for (const [piece] of pattern.matchAll(/~[*?~]|./gs)) {
    if (piece === "*") pieces.push("");
    else pieces[pieces.length - 1] += piece === "?" ? "." : piece.at(-1)!.replace(SPECIAL, "\\$&");
  }
  const [first, ...others] = pieces;
  const last = isWhole ? others.pop() : undefined;
  // Each piece is taken where it first comes, for good: trying the later places too can take for ever.
  const middle = others.map((piece, at) => `(?=(.*?${piece}))\\${at + 1}`).join("");
  const source = isWhole ? `^${first}${middle}${last === undefined ? "" : `.*${last}`}$` : first + middle;
  return new RegExp(inAnyCase(source), "s");
}
