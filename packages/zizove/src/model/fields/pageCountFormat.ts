import { isInHeaderOrFooter } from "../figures/FigureNode.ts";
import type { FieldLockNode } from "./FieldLockNode.ts";

const PAGE_COUNT = /^\s*NUMPAGES((?:\s+\\\*\s+\S+)*)\s*$/i;

/**
 * Returns the number format switches of a page count in a header or footer, which is recalculated. Returns `undefined`
 * for all other fields.
 */
export function pageCountFormat(field: FieldLockNode): string | undefined {
  const format = PAGE_COUNT.exec(field.instrText.join(""))?.[1];
  return format !== undefined && isInHeaderOrFooter(field) ? format : undefined;
}
