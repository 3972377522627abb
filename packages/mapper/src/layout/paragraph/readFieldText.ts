import {
  ComputedField,
  defaultFieldContext,
  evaluateInstruction,
  type FieldEvaluation,
  type FieldLockNode,
  pageCountFormat,
  readFormField,
} from "@zorvy/zizove";
import type { ShownPage } from "./ShownPage.ts";

/** What a field shows in place of the nodes up to its end. */
export interface FieldText {
  readonly text: string;
  /** Whether it is another on each page. */
  readonly isPerPage: boolean;
}

/** Nothing for the many fields that show the nodes which follow them. */
export function readFieldText(field: FieldLockNode, page: ShownPage | undefined): FieldText | undefined {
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
  // The count is written as the number of the last page would be.
  const context = { ...defaultFieldContext, getPageNumber: () => page.count ?? page.number };
  return { text: textOf(evaluateInstruction(`PAGE${format}`, context)) ?? "", isPerPage: true };
}

function textOf(evaluation: FieldEvaluation | undefined): string | undefined {
  if (evaluation?.status !== "success") return undefined;
  const { result } = evaluation;
  return result.contentShape === "inline" ? result.nodes[0].value : undefined;
}
