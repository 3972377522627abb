/**
 * How a function uses an argument.
 *
 * - "number", "text", "boolean": a single converted value. For an array, the function is called for each item.
 * - "value": a single unconverted value. For these four kinds, an error becomes the result of the function.
 * - "outcome": a single value, which can be an error.
 * - "values": all values of a range or an array. The function can distinguish between the two.
 * - "array": like "values", and operators in the argument process whole ranges, as in an array formula.
 * - "range": the cells themselves, not only their values.
 * - "expression": an argument that the function evaluates only when it needs it.
 */
export type ParameterKind = (typeof PARAMETER_KINDS)[number];

const PARAMETER_KINDS = [
  "number",
  "text",
  "boolean",
  "value",
  "outcome",
  "values",
  "array",
  "range",
  "expression",
] as const;

export interface Parameter {
  readonly name: string;
  readonly kind: ParameterKind;
  readonly isOptional: boolean;
}

/**
 * What a function returns if its arguments are single values.
 *
 * - "value": a single value.
 * - "array": possibly several values or cells.
 * - An index: as many values as the largest argument has, starting at this parameter.
 */
export type FunctionResult = "value" | "array" | number;

export type FunctionCategory =
  | "math"
  | "statistics"
  | "text"
  | "date"
  | "logical"
  | "lookup"
  | "financial"
  | "engineering"
  | "database"
  | "information"
  | "external";

/** Describes a function without its implementation. */
export interface FunctionDeclaration {
  /** The English name, as stored in formulas. */
  readonly name: string;
  readonly category: FunctionCategory;
  readonly parameters: readonly Parameter[];
  /** How many of the last parameters can be repeated together. */
  readonly repeated: number;
  readonly result: FunctionResult;
  /** The prefix that files add to functions that are newer than the file format. */
  readonly filePrefix: string;
}

/**
 * Parses declarations, given as the names in files and short signatures: `SUMIFS: "sum:range, (range,
 * criterion:value)..."`. Optional parameters are in square brackets, and "..." follows repeatable ones. The kind of a
 * parameter comes after the colon. By default, it is the kind with the parameter's name, or "number". After "->"
 * follows "array", or the first parameter that the size of the result depends on. All other functions return a single
 * value.
 */
export function declareFunctions(
  category: FunctionCategory,
  signatures: Readonly<Record<string, string>>,
): readonly FunctionDeclaration[] {
  return Object.entries(signatures).map(([fileName, text]) => {
    const [signature = "", returned = "value"] = text.split(/ ?-> /);
    const [, filePrefix = "", name = fileName] = /^((?:_xl[a-z]+\.)+)(.+)$/.exec(fileName) ?? [];
    const repeated = /([^,(]+|\([^)]+\)\]?)\.\.\.$/.exec(signature)?.[1]?.split(",").length ?? 0;
    const parameters = readParameters(signature);
    const first = parameters.findIndex((parameter) => text.includes("->") && parameter.name === returned);
    const result = returned === "array" ? returned : first < 0 ? "value" : first;
    return { name, category, parameters, repeated, result, filePrefix };
  });
}

function readParameters(signature: string): Parameter[] {
  const parameters: Parameter[] = [];
  let depth = 0;
  for (const part of signature.split(",")) {
    depth += part.split("[").length - 1;
    const [name = "", kind = name] = part.replace(/[[\]().\s]/g, "").split(":");
    const known = PARAMETER_KINDS.find((other) => other === kind);
    if (name) parameters.push({ name, kind: known ?? "number", isOptional: depth > 0 });
    depth -= part.split("]").length - 1;
  }
  return parameters;
}

/** Returns the parameter for the argument with this index, or `undefined` if the function doesn't accept so many. */
export function parameterAt({ parameters, repeated }: FunctionDeclaration, index: number): Parameter | undefined {
  const over = index - parameters.length;
  return over >= 0 && repeated ? parameters[parameters.length - repeated + (over % repeated)] : parameters[index];
}

/** Whether a function can be called with this number of arguments. Parameters can only be repeated together. */
export function acceptsArgumentCount(declaration: FunctionDeclaration, count: number): boolean {
  const { parameters, repeated } = declaration;
  if (count > parameters.length) {
    if (!repeated) return false;
    const isWhole = (count - parameters.length) % repeated === 0;
    return isWhole || parameterAt(declaration, count)!.isOptional;
  }
  return parameters.slice(count).every(({ isOptional }) => isOptional);
}
