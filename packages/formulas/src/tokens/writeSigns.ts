/*
 * Converts between the signs `@` and `#` and the function calls that stand for them in files. Both
 * directions make one pass over the tokens and return a new list, using a map of matching brackets
 * to find where a call ends. `@` is stored as the first character of a reference or function
 * token, whereas `#` is a token of its own.
 */
import { type FormulaToken, isReferenceType } from "../syntax/FormulaToken.ts";

const SINGLE = { type: "function", value: "_xlfn.SINGLE" } as const;
const ANCHOR = { type: "function", value: "_xlfn.ANCHORARRAY" } as const;
const OPEN = { type: "open-bracket", value: "(" } as const;
const CLOSE = { type: "close-bracket", value: ")" } as const;

const isCall = (token: FormulaToken | undefined, name: RegExp) => token?.type === "function" && name.test(token.value);

/** Whether a token is the name of the function that represents "@". */
export function isIntersectionFunction(token: FormulaToken): boolean {
  return isCall(token, /^(?:_xlfn\.)?single$/i);
}

/** Converts `@A1` and `A1#` to the function calls that files use. */
export function operatorsToCalls(tokens: readonly FormulaToken[]): FormulaToken[] {
  const written: FormulaToken[] = [];
  const closes = closingBrackets(tokens);
  /** The ends of function calls that had an "@". */
  const ends: number[] = [];
  for (let index = 0; index < tokens.length; index++) {
    const { type, value } = tokens[index]!;
    const isReference = isReferenceType(type);
    const isMarked = value.startsWith("@") && (isReference || type === "function");
    const token = isMarked ? { type, value: value.slice(1) } : tokens[index]!;
    const spills = isReference && tokens[index + 1]?.type === "spill-range";
    const operand = spills ? [ANCHOR, OPEN, token, CLOSE] : [token];
    // Skips the `#`, which `ANCHORARRAY` has replaced.
    if (spills) index++;
    if (isMarked) written.push(SINGLE, OPEN);
    written.push(...operand);
    // A reference is complete at once, but a function must wait for its closing bracket. If that
    // is missing, the end of the formula is used.
    if (isMarked && isReference) written.push(CLOSE);
    else if (isMarked) ends.push(closes.get(index + 1) ?? tokens.length - 1);
    for (; ends.at(-1) === index; ends.pop()) written.push(CLOSE);
  }
  return written;
}

/** The reverse of `operatorsToCalls`. Calls with anything else than a reference or another call stay unchanged. */
export function callsToOperators(tokens: readonly FormulaToken[]): FormulaToken[] {
  if (!tokens.some((token) => isIntersectionFunction(token) || isCall(token, /anchorarray$/i))) return [...tokens];
  const written: FormulaToken[] = [];
  const closes = closingBrackets(tokens);
  const dropped = new Set<number>();
  // An `@` whose `SINGLE(` was skipped, waiting to be put before the next token written.
  let at = "";
  for (let index = 0; index < tokens.length; index++) {
    if (dropped.has(index)) continue;
    const token = tokens[index]!;
    const [operand, next] = [tokens[index + 2], tokens[index + 3]];
    const end = closes.get(index + 1);
    const isReference = isReferenceType(operand?.type) && !operand!.value.startsWith("@");
    if (isCall(token, /^(?:_xlfn\.)?anchorarray$/i) && isReference && next?.type === "close-bracket") {
      written.push({ ...operand!, value: at + operand!.value }, { type: "spill-range", value: "#" });
      at = "";
      index += 3;
      continue;
    }
    const spills = next?.type === "spill-range" ? 1 : 0;
    // The operand must fill the whole call. In `SINGLE(SUM(A1))`, the inner bracket closes at 5
    // and the outer at 6, so it qualifies; `SINGLE(SUM(A1)+1)` doesn't.
    const isOneOperand = isReference
      ? end === index + 3 + spills
      : operand?.type === "function" && closes.get(index + 3) === (end ?? 0) - 1;
    // A token takes just one `@`, so in `SINGLE(SINGLE(A1))` the inner call stays a call.
    if (isIntersectionFunction(token) && isOneOperand && !at) {
      at = "@";
      dropped.add(end!);
      index++;
      continue;
    }
    written.push(at ? { ...token, value: at + token.value } : token);
    at = "";
  }
  return written;
}

/** Maps the index of each opening bracket to that of its closing one. */
function closingBrackets(tokens: readonly FormulaToken[]): ReadonlyMap<number, number> {
  const closes = new Map<number, number>();
  const open: number[] = [];
  // Unfinished formulas are accepted: an opening bracket without a partner gets no entry, and a
  // surplus closing one is ignored.
  for (const [index, { type }] of tokens.entries()) {
    if (type === "open-bracket") open.push(index);
    else if (type === "close-bracket" && open.length) closes.set(open.pop()!, index);
  }
  return closes;
}
