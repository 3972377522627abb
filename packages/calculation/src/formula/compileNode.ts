/*
 * Turns each kind of syntax node into a closure that computes its value for a scope. An expression
 * can yield a reference, while an operand is reduced by `toOperand` to a single item or an array
 * that operators can work on. The `isArray` flag is fixed at compile time and passed down the
 * tree, where it tells `toOperand` how to treat ranges. Positions are resolved against the scope's
 * row, column and sheet at each evaluation, so one compiled formula can serve several cells.
 * Evaluation also leaves notes in the scope, such as `lacks` for something that wasn't found.
 */
import { MAX_COLUMNS, MAX_ROWS } from "@zorvy/ranges";
import { ArrayValue } from "../values/ArrayValue.ts";
import { toNumber } from "../values/convert.ts";
import { FormulaError, NAME_ERROR, NULL_ERROR, REF_ERROR, VALUE_ERROR } from "../values/FormulaError.ts";
import { isGrid } from "../values/grids.ts";
import { Reference } from "../values/Reference.ts";
import { ReferenceUnion } from "../values/ReferenceUnion.ts";
import type { Scalar, Value, ValueGrid } from "../values/Value.ts";
import { compileCall, compileInvocation } from "./compileCall.ts";
import type { EvaluationScope } from "./EvaluationScope.ts";
import type { CompiledExpression, CompiledOperand, FormulaCompiler } from "./FormulaCompiler.ts";
import type { BinaryOperator, CellsNode, ExternalNode, FormulaNode, NameNode } from "./FormulaNode.ts";
import { add, type OperatorFunction, operators, subtract } from "./operators.ts";
import { rangeOfCells } from "./rangeOfCells.ts";
import { mapArrays, toOperand } from "./toOperand.ts";
import { normalizeVariableName, valueOfDefinedName } from "./variables.ts";

type BinaryNode = Extract<FormulaNode, { type: "binary" }>;

/**
 * Compiles the syntax tree of a formula. Composes closures instead of generating code, which the page's security policy
 * forbids.
 */
export function compileNode(node: FormulaNode, isArray: boolean): CompiledExpression {
  switch (node.type) {
    case "value":
      return () => node.value;
    case "cells":
      return node.isCell && !node.lastSheet ? compileCell(node) : compileCells(node);
    case "name":
      return compileName(node);
    case "table":
      return ({ workbook, sheet, row }) => workbook.tableCells(node, sheet, row) ?? REF_ERROR;
    case "external":
      return compileExternal(node);
    case "call":
      return compileCall(node, isArray ? arrayCompiler : plainCompiler);
    case "invocation":
      return compileInvocation(node, isArray ? arrayCompiler : plainCompiler);
    case "plus":
      // A plus sign leaves its operand as it is: unlike a minus sign, it doesn't convert text to a
      // number.
      return compileOperand(node.of, isArray);
    case "negation":
      return compileSign(node.of, isArray, (number) => -number);
    case "percent":
      return compileSign(node.of, isArray, (number) => number / 100);
    case "binary":
      return compileBinary(node, isArray);
    default:
      // What remains are the span, intersection and union of references.
      return compileJoin(node.type, compileNode(node.left, isArray), compileNode(node.right, isArray));
  }
}

function compilerOf(isArray: boolean): FormulaCompiler {
  return {
    isArray,
    // A missing node evaluates to null, the value of an empty cell.
    expression: (node) => (node ? compileNode(node, isArray) : () => null),
    operand: (node) => (node ? compileOperand(node, isArray) : () => null),
    // Must be a getter. `arrayCompiler` isn't initialized yet while `compilerOf(true)` runs, so
    // reading it directly in this object would throw.
    get forArrays() {
      return arrayCompiler;
    },
  };
}

const arrayCompiler = compilerOf(true);
const plainCompiler = compilerOf(false);

/** Compiles an operand. Cells are read directly, without a reference. */
function compileOperand(node: FormulaNode, isArray: boolean): CompiledOperand {
  // This shortcut covers single cells on the formula's own sheet and avoids creating a `Reference`
  // for each read.
  if (node.type === "cells" && node.isCell && !node.sheet) {
    const { top, left, isTopRelative, isLeftRelative } = node;
    return (scope) => {
      // A relative position is an offset: for a formula in row 4, a `top` of -1 reads row 3.
      const row = isTopRelative ? scope.row + top : top;
      const column = isLeftRelative ? scope.column + left : left;
      if (row >= 0 && column >= 0 && row < MAX_ROWS && column < MAX_COLUMNS) {
        return scope.workbook.reader.valueAt(scope.sheet, row, column);
      }
      // Beyond the edge of the sheet, `rangeOfCells` decides together with `scope.wraps` whether
      // there is a cell after all. If not, the result is REF_ERROR.
      const cells = cellsAt(node, scope.sheet, scope);
      return cells instanceof Reference ? cells.at(0, 0) : cells;
    };
  }
  // For an ordinary formula, a range of another file would have to be reduced to the cell in the formula's own row or
  // column.
  const isRangeOfFile = node.type === "external" && !isArray && !node.cells?.isCell;
  // The replacement node has no cells, so `compileExternal` finds no range, sets `scope.lacks` and
  // returns REF_ERROR.
  const compiled = compileNode(isRangeOfFile ? { type: "external" } : node, isArray);
  return (scope) => toOperand(compiled(scope), scope, isArray);
}

/**
 * A sum of thousands of cells is a deeply nested tree, so its operations are run one after another instead of
 * recursively.
 */
function compileBinary(node: BinaryNode, isArray: boolean): CompiledOperand {
  const steps: ((left: Scalar | ValueGrid, scope: EvaluationScope) => Scalar | ValueGrid)[] = [];
  let first: FormulaNode = node;
  // Walks down the left side, so the steps are collected from last to first. For `1-2+3` it
  // collects `+3`, then `-2`, and stops at 1. Reversed, they give -1 and then 2. Only the right
  // operands are still compiled recursively.
  for (; first.type === "binary"; first = first.left) {
    steps.push(compileStep(first.operator, compileOperand(first.right, isArray)));
  }
  const start = compileOperand(first, isArray);
  const [step] = steps.reverse();
  // A single operation, which needs no loop over steps.
  if (steps.length === 1) return (scope) => step!(start(scope), scope);
  return (scope) => steps.reduce((value, step) => step(value, scope), start(scope));
}

function compileStep(
  operator: BinaryOperator,
  right: CompiledOperand,
): (left: Scalar | ValueGrid, scope: EvaluationScope) => Scalar | ValueGrid {
  const operate = operators[operator];
  // These three operators get a shortcut for two plain numbers. The others go through their
  // general function.
  if (operator !== "+" && operator !== "-" && operator !== "*") {
    return (left, scope) => operateOn(operate, left, right(scope), scope);
  }
  const calculate = { "+": add, "-": subtract, "*": multiply }[operator];
  return (a, scope) => {
    // The right side is evaluated after the left one, which is already in `a`.
    const b = right(scope);
    if (typeof a === "number" && typeof b === "number") {
      const result = calculate(a, b);
      // An overflow isn't returned from here but left to the general operator, as are text,
      // errors, empty cells and arrays.
      if (Number.isFinite(result)) return result;
    }
    return operateOn(operate, a, b, scope);
  };
}

const multiply = (a: number, b: number) => a * b;

function operateOn(
  operate: OperatorFunction,
  a: Scalar | ValueGrid,
  b: Scalar | ValueGrid,
  scope: EvaluationScope,
): Scalar | ValueGrid {
  // One array is enough to calculate item by item. The other side can be a single item.
  if (isGrid(a) || isGrid(b)) return mapArrays([a, b], ([x, y]) => operate(x!, y!, scope));
  return operate(a, b, scope);
}

/**
 * Shared by negation and percent: 50% gives 50 / 100 = 0.5. An array is changed item by item, and
 * an item that can't be converted becomes its own error without affecting the others.
 */
function compileSign(of: FormulaNode, isArray: boolean, change: (number: number) => number): CompiledOperand {
  const operand = compileOperand(of, isArray);
  const operate = (value: Scalar, scope: EvaluationScope) => {
    const number = toNumber(value, scope);
    return number instanceof FormulaError ? number : change(number);
  };
  return (scope) => {
    const value = operand(scope);
    return isGrid(value) ? mapArrays([value], ([item]) => operate(item!, scope)) : operate(value, scope);
  };
}

function compileCell(node: CellsNode): CompiledExpression {
  // The sheet is looked up at each evaluation, so a name that matches no sheet gives REF_ERROR
  // then instead of failing to compile.
  const sheetOf = compileSheet(node.sheet);
  return (scope) => {
    const sheet = sheetOf(scope);
    return sheet === undefined ? REF_ERROR : cellsAt(node, sheet, scope);
  };
}

/** Compiles a reference to another file, which reads the values stored in the workbook. */
function compileExternal({ file, cells }: ExternalNode): CompiledExpression {
  return (scope) => {
    // A reference across several sheets of another file has no range here and ends in REF_ERROR.
    const range = cells && !cells.lastSheet && rangeOfCells(cells, scope.row, scope.column, scope.wraps);
    const values = range && scope.workbook.valuesOfFile(file!, cells.sheet, range);
    // Set only when stored values were really found, not when the workbook returns something else.
    if (values instanceof ArrayValue) scope.readsFile = true;
    if (values !== undefined) return values;
    scope.lacks = true;
    return REF_ERROR;
  };
}

function compileCells(node: CellsNode): CompiledExpression {
  if (!node.lastSheet) return compileCell(node);
  const firstOf = compileSheet(node.sheet);
  const lastOf = compileSheet(node.lastSheet);
  return (scope) => {
    const [first, last] = [firstOf(scope), lastOf(scope)];
    if (first === undefined || last === undefined) return REF_ERROR;
    const areas: Reference[] = [];
    // The sheets can be named in either order: from 3 to 1 covers 1, 2 and 3, just as from 1 to 3.
    // Both ends are included.
    for (let sheet = Math.min(first, last); sheet <= Math.max(first, last); sheet++) {
      const cells = cellsAt(node, sheet, scope);
      if (cells instanceof FormulaError) return cells;
      areas.push(cells);
    }
    // If both names mean the same sheet, a plain reference is returned, which code that expects a
    // single area can use.
    return areas.length === 1 ? areas[0]! : new ReferenceUnion(areas);
  };
}

function compileSheet(name: string | undefined): (scope: EvaluationScope) => number | undefined {
  if (name === undefined) return ({ sheet }) => sheet;
  // Lowercased once at compile time, so `sheetNamed` must be given keys in lower case.
  const key = name.toLowerCase();
  return ({ workbook }) => workbook.sheetNamed(key);
}

/** Returns the cells of a reference, relative to the scope's cell. */
function cellsAt(node: CellsNode, sheet: number, scope: EvaluationScope): Reference | FormulaError {
  const range = rangeOfCells(node, scope.row, scope.column, scope.wraps);
  return range ? new Reference(scope.workbook.reader, sheet, range) : REF_ERROR;
}

function compileName(node: NameNode): CompiledExpression {
  const key = normalizeVariableName(node.name);
  const sheetOf = compileSheet(node.sheet);
  return (scope) => {
    // Variables of LET and LAMBDA hide defined names.
    for (let variable = scope.variables; variable; variable = variable.next) {
      // A parameter that was left out is bound to `undefined` and reads as an empty cell. Only
      // ISOMITTED sees the difference.
      if (variable.name === key) return variable.value ?? null;
    }
    // If the sheet in front of the name isn't found, the search starts from the formula's own
    // sheet.
    return valueOfDefinedName(key, sheetOf(scope) ?? scope.sheet, scope) ?? NAME_ERROR;
  };
}

function compileJoin(
  type: "span" | "intersection" | "union",
  left: CompiledExpression,
  right: CompiledExpression,
): CompiledExpression {
  return (scope) => {
    // An error on the left is returned before the right side is evaluated.
    const first = areasOf(left(scope));
    if (first instanceof FormulaError) return first;
    const second = areasOf(right(scope));
    if (second instanceof FormulaError) return second;
    // Overlapping areas aren't merged, so a cell that is in both sides is in the union twice.
    if (type === "union") return new ReferenceUnion([...first, ...second]);
    // A span gives exactly one area, which is `undefined` if the sides lie on different sheets. An
    // intersection gives an area for each overlapping pair, or none.
    const joined = type === "span" ? [boundsOf([...first, ...second])] : commonCells(first, second);
    if (joined.some((cells) => cells === undefined)) return VALUE_ERROR;
    if (joined.length === 0) return NULL_ERROR;
    // The extent of a span is known only after both sides are evaluated, so the workbook is told
    // about it here.
    if (type === "span") scope.workbook.follow(joined[0]!);
    return joined.length === 1 ? joined[0]! : new ReferenceUnion(joined as Reference[]);
  };
}

/**
 * Only references have areas. Numbers, text and arrays of values give VALUE_ERROR.
 */
function areasOf(value: Value): readonly Reference[] | FormulaError {
  if (value instanceof Reference) return [value];
  if (value instanceof ReferenceUnion) return value.areas;
  return value instanceof FormulaError ? value : VALUE_ERROR;
}

function boundsOf(areas: readonly Reference[]): Reference | undefined {
  // Needs at least one area, since the first one supplies the sheet and the reader.
  const { reader, sheet } = areas[0]!;
  if (areas.some((area) => area.sheet !== sheet)) return undefined;
  // The first two numbers of a range are its start and the last two its end. `[0,0,0,0]` and
  // `[4,2,4,2]` give `[0,0,4,2]`, whichever comes first.
  const end = (at: 0 | 1 | 2 | 3, choose: typeof Math.min) => choose(...areas.map(({ range }) => range[at]));
  return new Reference(reader, sheet, [end(0, Math.min), end(1, Math.min), end(2, Math.max), end(3, Math.max)]);
}

function commonCells(first: readonly Reference[], second: readonly Reference[]): Reference[] {
  // Compares each area on the left with each on the right, in that order. Two areas against one
  // give at most two results, and pairs without common cells or on different sheets give none.
  return first.flatMap((a) =>
    second.flatMap((b) => {
      const common = a.sheet === b.sheet && a.intersect(b.range);
      return common ? [common] : [];
    }),
  );
}
