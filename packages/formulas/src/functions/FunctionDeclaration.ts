/**
 * What a function does with an argument.
 *
 * - "number", "text", "boolean": takes one value, converted. For an array it runs once for each item.
 * - "value": takes one value as it is. An error among these four is the function's answer.
 * - "outcome": takes one value, which may be an error.
 * - "values": takes all values of a range or an array at once, and sees which of the two it is.
 * - "array": the same, and operators within the argument work on whole ranges, as they do in an array formula.
 * - "range": needs the cells themselves, not only their values.
 * - "expression": works the argument out itself, if and when it needs it.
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
 * What a function returns where its arguments are single values.
 *
 * - "value": a single value.
 * - "array": possibly several values or cells.
 * - An index: as many values as the largest argument from that parameter on has.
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

/** All that is known of a function without running it. */
export interface FunctionDeclaration {
  /** The English name, as formulas hold it. */
  readonly name: string;
  readonly category: FunctionCategory;
  readonly parameters: readonly Parameter[];
  /** How many of the last parameters can be given again and again, together. */
  readonly repeated: number;
  readonly result: FunctionResult;
  /** What files write before the name of a function that is younger than their format. */
  readonly filePrefix: string;
}

/**
 * Reads declarations from the names that files write and short texts: `SUMIFS: "sum:range, (range,
 * criterion:value)..."`. Brackets hold what can be left out, and "..." follows what can be repeated. A parameter
 * without a kind is of the kind that it's named after, or else a number. After "->" comes "array", or the first
 * parameter that the size of the result depends on. Other functions return a single value.
 */
export function declare(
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

/** The parameter that takes an argument by its index, if the function takes so many. */
export function parameterAt({ parameters, repeated }: FunctionDeclaration, index: number): Parameter | undefined {
  const over = index - parameters.length;
  return over >= 0 && repeated ? parameters[parameters.length - repeated + (over % repeated)] : parameters[index];
}

/** Whether a function can be called with so many arguments. Repeated ones come together. */
export function takesCount(declaration: FunctionDeclaration, count: number): boolean {
  const { parameters, repeated } = declaration;
  if (count > parameters.length) {
    if (!repeated) return false;
    const isWhole = (count - parameters.length) % repeated === 0;
    return isWhole || parameterAt(declaration, count)!.isOptional;
  }
  return parameters.slice(count).every(({ isOptional }) => isOptional);
}
