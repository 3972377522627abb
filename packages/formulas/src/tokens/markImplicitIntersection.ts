import { type FunctionDeclaration, type ParameterKind, parameterAt } from "../functions/FunctionDeclaration.ts";
import { declarationOf } from "../functions/functionCatalogue.ts";
import type { FormulaToken, FormulaTokenType } from "../syntax/FormulaToken.ts";
import { tokenizeFormula } from "./tokenizeFormula.ts";

/** How a range is used: only one of its cells, completely, or completely with everything calculated from it. */
type Use = "one" | "whole" | "array";

const USES: Partial<Record<ParameterKind, Use>> = { values: "whole", range: "whole", array: "array" };

interface Bracket {
  /** The function whose arguments are in the brackets, or `undefined` for other brackets and unknown functions. */
  readonly declaration: FunctionDeclaration | undefined;
  readonly isCall: boolean;
  readonly outer: Use;
  use: Use;
  argument: number;
}

/**
 * Adds "@" before parts of an ordinary formula that use only one cell of several: `A:A*2` becomes `@A:A*2`. Without it,
 * the formula would use all cells when it is typed again. Returns `undefined` if there is no such part. `isSingleCell`
 * tells whether a defined name refers to a single cell.
 */
export function markImplicitIntersection(formula: string, isOneCell: (name: string) => boolean): string | undefined {
  const tokens = tokenizeFormula(formula, { immutable: true, implicitIntersectionFormat: "@" });
  const solid = tokens.filter(({ type }) => type !== "space");
  const brackets: Bracket[] = [];
  const marked = new Set<FormulaToken>();
  let use: Use = "one";
  for (const [index, token] of solid.entries()) {
    const previous = solid[index - 1]?.type;
    const isOperand = OPERATORS.has(previous) || OPERATORS.has(solid[index + 1]?.type);
    if (token.type === "open-bracket") {
      const isCall = previous === "function";
      const declaration = isCall ? declarationOf(solid[index - 1]!.value.replace("@", "")) : undefined;
      const bracket: Bracket = { declaration, isCall, outer: use, use, argument: 0 };
      brackets.push(bracket);
      use = isCall ? useOfArgument(bracket) : use;
    } else if (token.type === "close-bracket") {
      use = brackets.pop()?.outer ?? "one";
    } else if (token.type === "comma" && brackets.at(-1)?.isCall) {
      const bracket = brackets.at(-1)!;
      bracket.argument++;
      use = useOfArgument(bracket);
    } else if (givesSeveralCells(token, solid[index + 1]?.type, isOneCell)) {
      const isJoined = JOINTS.has(previous) || JOINTS.has(solid[index + 1]?.type);
      if (!isJoined && use !== "array" && (use === "one" || isOperand)) marked.add(token);
    }
  }
  if (!marked.size) return undefined;
  return tokens.map((token) => (marked.has(token) ? `@${token.value}` : token.value)).join("");
}

const JOINTS = new Set<FormulaTokenType | undefined>(["colon", "intersection"]);
const OPERATORS = new Set<FormulaTokenType | undefined>([
  "addition",
  "subtraction",
  "multiplication",
  "division",
  "expOnentiation",
  "percent",
  "ampersand",
  "equality",
  "bigger",
  "lower",
]);

/** Functions that evaluate their arguments themselves, such as IF, use them like their own result is used. */
function useOfArgument({ declaration, argument, outer }: Bracket): Use {
  const kind = declaration && parameterAt(declaration, argument)?.kind;
  if (outer === "array" || kind === "expression") return outer;
  return kind ? (USES[kind] ?? "one") : "whole";
}

function givesSeveralCells(
  { type, value }: FormulaToken,
  next: FormulaTokenType | undefined,
  isOneCell: (name: string) => boolean,
): boolean {
  if (value.startsWith("@")) return false;
  if (type === "named-range") return !isOneCell(value);
  // A reference to a single row is a single cell, unless it contains several columns.
  if (type === "table-range") return !/\[@|#This Row|#(?:Headers|Totals)\],\[[^\]]*\]\]$/i.test(value);
  return type === "range" || (type === "cell" && next === "spill-range");
}
