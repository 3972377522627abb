/*
 * Checks the grammar of a token list in one pass from left to right, without building a tree. Each
 * token is judged by its neighbours and by a stack that tells call brackets from grouping ones.
 * Array constants are handed to `arrayEnd`, which checks them whole and tells the loop where to
 * continue.
 */
import {
  canEndOperand,
  canEndReference,
  canStartReference,
  type FormulaToken,
  type FormulaTokenType,
  isLiteralType,
} from "../syntax/FormulaToken.ts";

/** Whether tokens are a valid formula: operators between operands, matching brackets, and rectangular arrays. */
export function validateFormulaTokens(tokens: readonly FormulaToken[]): boolean {
  // Spaces are dropped so that `index - 1` and `index + 1` reach the real neighbours.
  const types = tokens.map(({ type }) => type).filter((type) => type !== "space");
  /** For each open bracket, whether it contains arguments. */
  const brackets: boolean[] = [];
  let endsCall = false;
  for (let index = 0; index < types.length; index++) {
    const type = types[index]!;
    const previous = types[index - 1];
    const hasOperand = canEndOperand(previous);
    const isInArguments = brackets.at(-1) === true;
    // Arguments may be empty, so `F()` and `F(1,)` pass, while an empty grouping bracket doesn't.
    const endsArgument = isInArguments && (hasOperand || previous === "open-bracket" || previous === "comma");
    const joinsReferences = canEndReference(previous) && canStartReference(types[index + 1]);
    switch (type) {
      case "open-bracket": {
        // The result of a function can be called: `LAMBDA(x,x+1)(2)`.
        const isCall = previous === "function" || (previous === "close-bracket" && endsCall);
        if (hasOperand && !isCall) return false;
        brackets.push(isCall);
        break;
      }
      case "close-bracket":
        if (brackets.length === 0 || !(hasOperand || endsArgument)) return false;
        // Remembers whether the bracket closed a call, which decides if a following `(` may call
        // the result: `F(1)(2)` passes, `(1)(2)` doesn't.
        endsCall = brackets.pop()!;
        break;
      case "comma":
        // Outside arguments a comma joins references, as in `(A1,B2)`, and needs one on both
        // sides.
        if (!(isInArguments ? endsArgument : joinsReferences)) return false;
        break;
      case "colon":
      case "intersection":
        if (!joinsReferences) return false;
        break;
      case "array-open":
        // Jumps to the closing brace. `hasOperand` was computed before the jump and still
        // describes the token before the array.
        index = arrayEnd(types, index);
        if (hasOperand || index < 0) return false;
        break;
      case "equality":
        // Comparisons arrive as single characters: `=` may follow the `<` of `<=` or the `>` of
        // `>=`, but not the `>` of `<>`.
        if (!hasOperand && previous !== "lower" && !(previous === "bigger" && types[index - 2] !== "lower"))
          return false;
        break;
      case "bigger":
        if (!hasOperand && previous !== "lower") return false;
        break;
      case "lower":
      case "multiplication":
      case "division":
      case "expOnentiation":
      case "ampersand":
      case "percent":
      case "spill-range":
        if (!hasOperand) return false;
        break;
      // Can be a sign as well as an operator, so nothing is required before it.
      case "addition":
      case "subtraction":
        break;
      default:
        if (hasOperand || !(isLiteralType(type) || canStartReference(type))) return false;
    }
  }
  return brackets.length === 0 && canEndOperand(types.at(-1));
}

/**
 * Returns the index of the closing brace of an array, or -1 if the array contains other things than constants, or if
 * its rows differ in length.
 */
function arrayEnd(types: readonly FormulaTokenType[], start: number): number {
  let width: number | undefined;
  let count = 0;
  // Steps over pairs of a constant and the separator after it. For `{1,2;3,4}`, the first row sets
  // `width` to 2, and the second must also reach 2 before the brace. `{}` has no constant, so it
  // yields -1.
  for (let index = start + 2; isLiteralType(types[index - 1]); index += 2) {
    count++;
    if (types[index] === "comma") continue;
    width ??= count;
    if (count !== width) break;
    if (types[index] === "array-close") return index;
    if (types[index] !== "semicolon") break;
    count = 0;
  }
  return -1;
}
