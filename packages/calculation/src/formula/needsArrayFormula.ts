import { declarationOf, parameterAt } from "@zorvy/formulas";
import { hasProperty } from "@zorvy/utils";
import type { CallNode, FormulaNode, NameNode } from "./FormulaNode.ts";

type NameFinder = (name: NameNode) => FormulaNode | undefined;

/**
 * Whether an array formula returns another result than an ordinary one, which uses one cell of each range. Files must
 * store the difference.
 */
export function needsArrayFormula(root: FormulaNode, findName: NameFinder): boolean {
  return givesMany(root, findName) || takesMany(root, findName);
}

function givesMany(node: FormulaNode | undefined, findName: NameFinder): boolean {
  switch (node?.type) {
    case "cells":
      return !node.isCell || node.lastSheet !== undefined;
    case "table":
      return !/^\[(?:@|\[?#this row)/i.test(node.specifier) || node.specifier.includes(":");
    case "name":
      return givesMany(findName(node), () => undefined);
    case "span":
    case "union":
    case "intersection":
    case "invocation":
      return true;
    case "value":
      return hasProperty(node.value, "rows");
    case "negation":
    case "plus":
    case "percent":
      return givesMany(node.of, findName);
    case "binary":
      return operandsOf(node).some((operand) => givesMany(operand, findName));
    case "call": {
      const result = declarationOf(node.name)?.result;
      if (typeof result !== "number") return result === "array";
      return node.values.slice(result).some((value) => givesMany(value, findName));
    }
    default:
      return false;
  }
}

/** Whether an operator or function in a formula gets several values where it needs one. */
function takesMany(node: FormulaNode | undefined, findName: NameFinder): boolean {
  switch (node?.type) {
    case "negation":
    case "plus":
    case "percent":
      return givesMany(node, findName) || takesMany(node.of, findName);
    case "binary":
      return givesMany(node, findName) || operandsOf(node).some((operand) => takesMany(operand, findName));
    case "call":
      return node.values.some((value, at) => takesManyAt(node, value, at, findName));
    default:
      return false;
  }
}

/** Returns all terms of a long sum. */
function operandsOf(node: FormulaNode): FormulaNode[] {
  const operands: FormulaNode[] = [];
  let first = node;
  for (; first.type === "binary"; first = first.left) operands.push(first.right);
  return [...operands, first];
}

function takesManyAt(call: CallNode, value: FormulaNode | undefined, at: number, findName: NameFinder): boolean {
  const declaration = declarationOf(call.name);
  const kind = declaration && parameterAt(declaration, at)?.kind;
  // For these parameters, operators process whole ranges in any formula.
  if (kind === "array") return false;
  const result = declaration?.result;
  const isResult = typeof result === "number" && at >= result;
  // In an ordinary formula, a function that returns a value for each cell of a range only uses the first cell.
  const isOne =
    kind === "expression" ? typeof result === "number" && !isResult : kind === "range" ? isResult : kind !== "values";
  return (isOne && givesMany(value, findName)) || takesMany(value, findName);
}
