import { declarationOf } from "@zorvy/formulas";
import type { CallNode, CellsNode, FormulaNode, NameNode, TableNode } from "./FormulaNode.ts";

/** What a formula reads, as far as its text tells. */
export interface FormulaDescription {
  readonly cells: readonly CellsNode[];
  readonly names: readonly NameNode[];
  readonly tables: readonly TableNode[];
  /** It can give something else each time, though no cell has changed. */
  readonly isVolatile: boolean;
  /** It works out which cells it reads. */
  readonly isDynamic: boolean;
  /** A function stands in it that a server answers: alone, or among other functions, which isn't allowed. */
  readonly external: "alone" | "among-others" | undefined;
  /** It calls what is no function of ours, or reads another file. Names can make up for the first. */
  readonly mayLack: boolean;
  /** It looks at which rows are hidden. */
  readonly seesRows: boolean;
  /** It counts sheets. */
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
        // A name can stand for a function.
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

/** SUMIF and its like read as many cells behind their third argument as they search. */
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
