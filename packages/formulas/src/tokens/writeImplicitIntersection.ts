import { type FormulaToken, isReferenceType } from "../syntax/FormulaToken.ts";

/** Whether a token is the name of the function that stands for "@". */
export function isSingleFunction({ type, value }: FormulaToken): boolean {
  return type === "function" && /^(?:_xlfn\.)?single$/i.test(value);
}

/** Writes every `@A1` as `SINGLE(A1)`, or the other way round. A call with more than a reference in it stays a call. */
export function writeImplicitIntersection(tokens: readonly FormulaToken[], format: "@" | "SINGLE"): FormulaToken[] {
  const written: FormulaToken[] = [];
  const operandAt = (index: number) => {
    if (!isReferenceType(tokens[index]?.type)) return [];
    return tokens.slice(index, index + (tokens[index + 1]?.type === "spill-range" ? 2 : 1));
  };
  for (let index = 0; index < tokens.length; index++) {
    const token = tokens[index]!;
    const [reference, ...spill] = operandAt(format === "SINGLE" ? index : index + 2);
    const isMarked = reference?.value.startsWith("@");
    if (format === "SINGLE" && reference && isMarked) {
      written.push({ type: "function", value: "SINGLE" }, { type: "open-bracket", value: "(" });
      written.push({ ...reference, value: reference.value.slice(1) }, ...spill, { type: "close-bracket", value: ")" });
      index += spill.length;
    } else if (
      format === "@" &&
      reference &&
      !isMarked &&
      isSingleFunction(token) &&
      tokens[index + 3 + spill.length]?.type === "close-bracket"
    ) {
      written.push({ ...reference, value: `@${reference.value}` }, ...spill);
      index += 3 + spill.length;
    } else {
      written.push(token);
    }
  }
  return written;
}
