/*
 * Counts arguments in one pass over the tokens, with a stack whose top entry collects the commas
 * of the innermost bracket or brace. Brackets must be balanced, because a closing token pops an
 * entry unconditionally.
 */
import { acceptsArgumentCount, type FunctionDeclaration } from "../functions/FunctionDeclaration.ts";
import { declarationOf } from "../functions/functionCatalogue.ts";
import { functionNamed } from "../language/functionNames.ts";
import type { FormulaToken } from "../syntax/FormulaToken.ts";

/** Whether a valid formula calls a known function with the wrong number of arguments. */
export function hasWrongArgumentCount(tokens: readonly FormulaToken[]): boolean {
  /** One entry for each open bracket or brace. */
  const open: { declaration: FunctionDeclaration | undefined; commas: number; isEmpty: boolean }[] = [];
  let previous: FormulaToken | undefined;
  for (const token of tokens) {
    if (token.type === "space") continue;
    const call = open.at(-1);
    if (token.type === "close-bracket" || token.type === "array-close") {
      const { declaration, commas, isEmpty } = open.pop()!;
      // Commas separate arguments, so `ROUND(2.5,)` has one comma and two arguments, while `sum(
      // )` has none because spaces don't clear `isEmpty`. Unknown functions, plain brackets and
      // braces have no declaration and are skipped.
      if (declaration && !acceptsArgumentCount(declaration, isEmpty ? 0 : commas + 1)) return true;
    } else if (call) {
      call.isEmpty = false;
      if (token.type === "comma") call.commas++;
    }
    if (token.type === "open-bracket" || token.type === "array-open") {
      const name = previous?.type === "function" ? functionNamed(previous.value, "en") : undefined;
      open.push({ declaration: name ? declarationOf(name) : undefined, commas: 0, isEmpty: true });
    }
    previous = token;
  }
  return false;
}
