import { isInHeaderOrFooter } from "../figures/FigureNode.ts";
import type { FieldLockNode } from "./FieldLockNode.ts";

const PAGE_COUNT = /^\s*NUMPAGES((?:\s+\\\*\s+\S+)*)\s*$/i;

/**
 * How a field writes the number of pages that is counted anew. Nothing for other fields, and outside headers and
 * footers.
 */
export function pageCountFormat(field: FieldLockNode): string | undefined {
  const format = PAGE_COUNT.exec(field.instrText.join(""))?.[1];
  return format !== undefined && isInHeaderOrFooter(field) ? format : undefined;
}
