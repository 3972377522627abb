import { declarationOf } from "@zorvy/formulas";
import type { CallNode, CellsNode, FormulaNode, NameNode, TableNode } from "./FormulaNode.ts";

/** The inputs of a formula, as far as they follow from its text. */
export interface FormulaDescription {
  readonly cells: readonly CellsNode[];
  readonly names: readonly NameNode[];
  readonly tables: readonly TableNode[];
  /** Whether the result can change although no cell has changed. */
  readonly isVolatile: boolean;
  /** Whether the formula determines during the calculation which cells it reads. */
  readonly isDynamic: boolean;
  /**
   * Whether the formula calls a function whose value comes from outside the workbook. Such a call must be the whole
   * formula ("alone"): next to other functions or operators, it is an error.
   */
  readonly external: "alone" | "among-others" | undefined;
  /** Whether it calls an unsupported function or reads another file. A defined name can define the function. */
  readonly mayLack: boolean;
  /** Whether it depends on hidden rows. */
  readonly seesRows: boolean;
  /** Whether it depends on the number of sheets. */
  readonly seesSheets: boolean;
}

const VOLATILE = new Set(["RAND", "RANDBETWEEN", "RANDARRAY", "NOW", "TODAY", "INFO", "CELL"]);
const ROW_READERS = new Set(["SUBTOTAL", "AGGREGATE"]);
const SHEET_READERS = new Set(["SHEET", "SHEETS"]);
const EXTERNAL = new Set(["ELVANIPRO", "IMPORTRANGE"]);
const DYNAMIC = new Set(["INDIRECT", "OFFSET"]);

export function describeFormula(root: FormulaNode): FormulaDescription {
  const cells: CellsNode[] = [];
  const names: NameNode[] = [];
  const tables: TableNode[] = [];
  let isVolatile = false;
  let isDynamic = false;
  let mayLack = false;
  let seesRows = false;
  let seesSheets = false;
  let calls = 0;
  let isExternal = false;
  const stack: (FormulaNode | undefined)[] = [root];
  while (stack.length > 0) {
    const node = stack.pop();
    switch (node?.type) {
      case "cells":
        cells.push(node);
        break;
      case "name":
        names.push(node);
        break;
      case "table":
        tables.push(node);
        break;
      case "call":
        calls++;
        isExternal ||= EXTERNAL.has(node.name);
        isVolatile ||= VOLATILE.has(node.name);
        isDynamic ||= DYNAMIC.has(node.name) || resizesRange(node);
        mayLack ||= !declarationOf(node.name);
        seesRows ||= ROW_READERS.has(node.name);
        seesSheets ||= SHEET_READERS.has(node.name);
        // The function can be defined by a name.
        names.push({ type: "name", sheet: undefined, name: node.name });
        stack.push(...node.values);
        break;
      case "external":
        mayLack = true;
        break;
      case "invocation":
        stack.push(node.callee, ...node.values);
        break;
      case "negation":
      case "plus":
      case "percent":
        stack.push(node.of);
        break;
      case "span":
        isDynamic = true;
        stack.push(node.left, node.right);
        break;
      case "binary":
      case "intersection":
      case "union":
        stack.push(node.left, node.right);
        break;
    }
  }
  const isAlone = calls === 1 && root.type === "call";
  const external = isExternal ? (isAlone ? "alone" : "among-others") : undefined;
  return { cells, names, tables, isVolatile, isDynamic, mayLack, seesRows, seesSheets, external };
}

/**
 * Whether SUMIF or a similar function reads other cells than its third argument says, because it uses the size of the
 * first one.
 */
function resizesRange({ name, values }: CallNode): boolean {
  if (name !== "SUMIF" && name !== "AVERAGEIF") return false;
  const [searched, , read] = values;
  if (!read) return false;
  if (searched?.type !== "cells" || read.type !== "cells") return searched?.type !== "table" || read.type !== "table";
  return (
    searched.bottom - searched.top !== read.bottom - read.top ||
    searched.right - searched.left !== read.right - read.left
  );
}
