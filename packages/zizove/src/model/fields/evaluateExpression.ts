/*
 * Computes the value of a parsed expression by recursion: operands are evaluated first, left
 * before right, and then combined. Truth values are the numbers 1 and 0, so a comparison in
 * parentheses can be used in arithmetic. Errors aren't caught here, so a single failing operand
 * makes the whole expression fail.
 */
import { VError, VUnreachableError } from "@zorvy/utils";
import type { EvaluationScope } from "./EvaluationScope.ts";
import { evaluatePageReferenceField } from "./evaluatePageReferenceField.ts";
import type { FieldValue } from "./FieldContext.ts";
import { FieldNotEvaluatedError } from "./FieldNotEvaluatedError.ts";
import type { BinaryExpr, Comparison, ConditionNode, FieldNode } from "./FieldSyntax.ts";
import { formatPageNumber } from "./formatPageNumber.ts";
import { applySwitches } from "./formatting/applySwitch.ts";

/** Returns the value of a condition or operand. Throws if there is none, for example after a division by zero. */
export function evaluateExpression(node: ConditionNode, scope: EvaluationScope): FieldValue {
  switch (node.kind) {
    case "NumberLiteral":
    case "TextLiteral":
      return node.value;
    case "BoolLiteral":
      return node.value ? 1 : 0;
    case "Grouping":
      return evaluateExpression(node.expression, scope);
    case "Identifier":
      return evaluateVariable(node.name, scope);
    case "UnaryExpr": {
      const value = evaluateExpression(node.argument, scope);
      // Text isn't converted here, unlike in `calculate`: `1 + "2"` gives 3, but a minus before
      // `"2"` throws.
      if (typeof value === "number") return -value;
      throw new VError("Number expected, got {type}", { additional: { type: typeof value } });
    }
    case "BinaryExpr":
      return calculate(node.op, evaluateExpression(node.left, scope), evaluateExpression(node.right, scope));
    case "Comparison":
      return compare(node.op, evaluateExpression(node.left, scope), evaluateExpression(node.right, scope)) ? 1 : 0;
    case "Field":
      return evaluateField(node, scope);
    case "CellRef":
      throw new VError("Cell ref not implemented");
    case "FunctionCall":
      throw new VError("Function {functionName} not implemented", { additional: { functionName: node.name } });
    default:
      throw new VUnreachableError(node);
  }
}

function evaluateVariable(name: string, { context }: EvaluationScope): FieldValue {
  const value = context.getVariable(name);
  // Only undefined means an unknown name; 0 and empty text are valid values.
  if (value !== undefined) return value;
  throw new VError("Unknown field: {fieldName}", { additional: { fieldName: name } });
}

function evaluateField(node: FieldNode, scope: EvaluationScope): FieldValue {
  if (node.name === "PAGE") return evaluatePageField(node, scope);
  if (node.name === "PAGEREF") return evaluatePageReferenceField(node, scope);
  // This error class leads to the status "notEvaluated" with the given reason, so the field keeps
  // its last result. A `VError` would mark the instruction itself as invalid.
  throw new FieldNotEvaluatedError("unsupportedInstruction", "Unsupported field instruction: {instruction}", {
    additional: { instruction: node.name, position: node.start },
  });
}

function calculate(op: BinaryExpr["op"], left: FieldValue, right: FieldValue): number {
  // Two texts are compared literally, so `"1" = "1.0"` gives 0. If one side is a number, both are
  // converted, and `1 = "1.0"` gives 1.
  if (op === "=" && typeof left === "string" && typeof right === "string") return left === right ? 1 : 0;
  // Empty text becomes 0, and text that isn't numeric becomes NaN, which passes through without an
  // error.
  const [first, second] = [Number(left), Number(right)];
  switch (op) {
    case "=":
      return first === second ? 1 : 0;
    case "+":
      return first + second;
    case "-":
      return first - second;
    case "*":
      return first * second;
    case "/":
      // JavaScript would return Infinity or NaN here instead of failing.
      if (second === 0) throw new VError("Division by zero");
      return first / second;
    case "%":
      if (second === 0) throw new VError("Modulo by zero");
      return first % second;
    case "^":
      return first ** second;
    default:
      throw new VUnreachableError(op);
  }
}

function compare(op: Comparison["op"], left: FieldValue, right: FieldValue): boolean {
  // Nothing is converted for an ordering, so `2 > "1"` throws. Two texts are ordered by their
  // characters: `"10" < "9"` is true.
  if (typeof left !== typeof right || typeof left === "object") {
    throw new VError("Unsupported comparison types: {leftType} and {rightType}", {
      additional: { leftType: typeof left, rightType: typeof right },
    });
  }
  switch (op) {
    case "<>":
      return left !== right;
    case "<":
      return left < right;
    case "<=":
      return left <= right;
    case ">":
      return left > right;
    case ">=":
      return left >= right;
    default:
      throw new VUnreachableError(op);
  }
}

/** Returns the page number of a PAGE field, in the format of its switches or else of the section. */
function evaluatePageField({ name, switches }: FieldNode, scope: EvaluationScope): FieldValue {
  const { context } = scope;
  const style = context.getPageNumberStyle();
  const chapter = style.chapStyle === undefined ? "" : context.getChapNumbering(style.chapStyle);
  // Switches get the plain number, before the section's format. With `\* roman`, 4 arrives below
  // as the text "iv"; without switches it stays a number, which `formatPageNumber` can write in
  // the section's style.
  const value = applySwitches(switches, context.getPageNumber(), { ...scope, instruction: name });
  return formatPageNumber(typeof value === "number" ? value : String(value), style, chapter);
}
