import {
  ComputedField,
  defaultFieldContext,
  evaluateInstruction,
  type FieldEvaluation,
  type FieldLockNode,
  pageCountFormat,
  readFormField,
} from "@zorvy/zizove";
import type { PageFieldContext } from "./PageFieldContext.ts";

/** The text that a field displays instead of the nodes up to its end marker. */
export interface FieldText {
  readonly text: string;
  /** Whether the text differs on each page. */
  readonly isPerPage: boolean;
}

/** Returns `undefined` for most fields, which display the nodes of their result. */
export function readFieldText(field: FieldLockNode, page: PageFieldContext | undefined): FieldText | undefined {
  if (field instanceof ComputedField) {
    if (!field.isAtomic) return undefined;
    const text = textOf(page && field.getPageEvaluation(page)) ?? field.textNode?.value ?? "";
    return { text, isPerPage: !field.isCached };
  }
  if (field.end.parent !== field.parent) return undefined;
  const formText = readFormField(field.unsupported);
  if (formText !== undefined) return { text: formText, isPerPage: false };
  const format = pageCountFormat(field);
  if (format === undefined || !page) return undefined;
  page.showsCount = true;
  // The number of pages is formatted like the page number of the last page.
  const context = { ...defaultFieldContext, getPageNumber: () => page.count ?? page.number };
  return { text: textOf(evaluateInstruction(`PAGE${format}`, context)) ?? "", isPerPage: true };
}

function textOf(evaluation: FieldEvaluation | undefined): string | undefined {
  if (evaluation?.status !== "success") return undefined;
  const { result } = evaluation;
  return result.contentShape === "inline" ? result.nodes[0].value : undefined;
}
