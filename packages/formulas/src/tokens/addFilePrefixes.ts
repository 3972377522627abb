import { declarationOf } from "../functions/functionCatalogue.ts";
import { functionNamed } from "../language/functionNames.ts";
import type { FormulaToken } from "../syntax/FormulaToken.ts";

interface Call {
  readonly name: string;
  /** The index after its bracket, and after each of its commas. */
  readonly starts: number[];
}

/**
 * Adds the prefixes that files need for newer functions, and for names that LET and LAMBDA define: `LET(x,1,x)` becomes
 * `_xlfn.LET(_xlpm.x,1,_xlpm.x)`.
 */
export function addFilePrefixes(tokens: readonly FormulaToken[]): FormulaToken[] {
  const written = tokens.map((token) => {
    const declaration = token.type === "function" ? declarationOf(functionNamed(token.value, "en") ?? "") : undefined;
    return declaration ? { ...token, value: declaration.filePrefix + declaration.name } : token;
  });
  const calls: Call[] = [];
  for (const [index, { type }] of written.entries()) {
    if (type === "open-bracket") {
      const previous = written[index - 1];
      calls.push({ name: previous?.type === "function" ? previous.value : "", starts: [index + 1] });
    } else if (type === "comma") calls.at(-1)?.starts.push(index + 1);
    else if (type === "close-bracket") {
      const call = calls.pop();
      if (call) markParameters(written, call, index);
    }
  }
  return written;
}

/**
 * The last argument of these functions is the expression. The arguments before it are names, in LET alternating with
 * their values.
 */
function markParameters(tokens: FormulaToken[], { name, starts }: Call, end: number): void {
  const step = name === "_xlfn.LAMBDA" ? 1 : name === "_xlfn.LET" ? 2 : 0;
  if (!step) return;
  const names = new Set<string>();
  for (let at = 0; at < starts.length - 1; at += step) {
    const argument = tokens.slice(starts[at], starts[at + 1]! - 1).filter(({ type }) => type !== "space");
    if (argument.length === 1 && argument[0]!.type === "named-range") names.add(argument[0]!.value.toLowerCase());
  }
  for (let index = starts[0]!; index < end; index++) {
    const { type, value } = tokens[index]!;
    if ((type === "named-range" || type === "function") && names.has(value.toLowerCase())) {
      if (!value.startsWith("_xlpm.")) tokens[index] = { type, value: `_xlpm.${value}` };
    }
  }
}
