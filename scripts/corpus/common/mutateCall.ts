import { declarationOf, type ParameterKind, parameterAt, tokenizeFormula } from "@zorvy/formulas";

/**
 * Replacement values for arguments: edge cases and invalid ones. Excludes booleans, which LibreOffice always treats as
 * numbers.
 */
const SUBSTITUTES: Record<ParameterKind, readonly string[]> = {
  number: ["0", "-1", "0.5", "1000", '"abc"', '"3"', "$E$1", "$F$1"],
  text: ['""', "5", "$E$1", "$F$1"],
  boolean: ['"abc"', "0", "$F$1"],
  value: ["0", '"abc"', "$E$1", "$F$1"],
  outcome: ["0", '"abc"', "$E$1", "$F$1"],
  values: ["$C$1:$C$6", "$F$1", "$E$1", '"abc"', "7"],
  array: ["$C$1:$C$6", "$F$1", "$E$1", "7"],
  range: ["$C$1:$C$6", "$F$1", "$E$1"],
  expression: ["$E$1", "$F$1"],
};

/**
 * Replacement values for arguments that look like dates, mostly ends of months. Excludes days before March 1900, which
 * LibreOffice numbers differently.
 */
const DATES = ["44985", "45351.7", "45657", '"2023-05-31"', '"abc"', "$E$1"];

/** Functions that only extract a part of another function's result. */
const FRAMES = new Set(["INDEX", "IMREAL", "IMAGINARY", "SUM"]);

/** Returns the call, and variants in which one argument is replaced or the last one is omitted. */
export function mutateCall(call: string): string[] {
  const tokens = tokenizeFormula(call, { immutable: true });
  const isFramed = tokens[0]!.type === "function" && FRAMES.has(tokens[0]!.value) && tokens[2]?.type === "function";
  const start = isFramed ? 2 : 0;
  const declaration = tokens[start]!.type === "function" ? declarationOf(tokens[start]!.value) : undefined;
  if (!declaration || /RAND/.test(call)) return [call];

  const textOf = (from: number, to?: number) =>
    tokens
      .slice(from, to)
      .map(({ value }) => value)
      .join("");
  const edges = [start + 1];
  let depth = 0;
  for (let at = start + 1; at < tokens.length && edges.length; at++) {
    const { value } = tokens[at]!;
    if (/^[({]$/.test(value)) depth++;
    if (/^[)}]$/.test(value)) depth--;
    if (depth === 0 || (depth === 1 && value === ",")) edges.push(at);
    if (depth === 0) break;
  }
  const before = textOf(0, start + 2);
  const after = textOf(edges.at(-1)!);
  const values = edges.slice(1).map((edge, at) => textOf(edges[at]! + 1, edge));
  if (values.length === 1 && values[0] === "") return [call];
  const mutations = values.flatMap((value, at) => {
    const substitutes = /^[34]\d{4}$/.test(value) ? DATES : SUBSTITUTES[parameterAt(declaration, at)!.kind];
    return substitutes.map((substitute) => values.with(at, substitute));
  });
  if (parameterAt(declaration, values.length - 1)!.isOptional) mutations.push(values.slice(0, -1));
  return [...new Set([call, ...mutations.map((changed) => before + changed.join(",") + after)])];
}
