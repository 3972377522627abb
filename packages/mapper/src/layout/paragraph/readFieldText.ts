import {
  ComputedField,
  defaultFieldContext,
  evaluateInstruction,
  type FieldEvaluation,
  type FieldLockNode,
  pageCountFormat,
  type Snapshot,
} from "@zorvy/zizove";
import type { ShownPage } from "./ShownPage.ts";

const FORM_FIELD = /^\s*FORM(CHECKBOX|DROPDOWN)/i;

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
  const instruction = field.instrText.join("");
  if (FORM_FIELD.test(instruction)) return readFormField(field);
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

/** Boxes to tick and lists to choose from have no result: their state stands in the mark that begins them. */
function readFormField(field: FieldLockNode): FieldText | undefined {
  const runs: Snapshot[] = field.unsupported?.__runs ?? [];
  const data = runs.flatMap((run) => run.children ?? []).find((child) => child.ffData)?.ffData;
  const state = data?.children?.find(({ __tag }: Snapshot) => __tag === "checkBox" || __tag === "ddList");
  if (!state) return undefined;
  if (state.__tag === "ddList") {
    return { text: state.children?.[(state.result ?? state.default)?.val ?? 0]?.val ?? "", isPerPage: false };
  }
  const checked = state.checked ?? state.default;
  return { text: checked && checked.val !== false ? "☒" : "☐", isPerPage: false };
}
