import type { ParagraphOperation, TocNode } from "@zorvy/zizove";
import { applyInlineField } from "../applyInlineField.ts";
import { createPageFieldContext, type PageLookup } from "../createPageFieldContext.ts";
import { entryParagraphsOf, pageNumbersIn } from "./entries.ts";
import { findChanges } from "./findChanges.ts";
import { t } from "./messages.ts";
import { hasSiblingEntries, writeEntries } from "./writeEntries.ts";

export interface ContentsOptions {
  /** Whether to recreate all entries, even correct ones. */
  readonly rebuild?: boolean;
  readonly firstParagraphOperation?: ParagraphOperation;
}

/**
 * Updates the entries of a table of contents within a command. Correct entries keep their formatting, and only their
 * page numbers are updated. Returns whether the entries could be updated: tables of figures aren't supported.
 */
export function applyContents(
  contents: TocNode,
  pages: PageLookup,
  { rebuild, firstParagraphOperation }: ContentsOptions = {},
): boolean {
  const getTocEmptyText = () => [{ nodeType: "text", value: t("no_headings") } as const];
  const context = { ...createPageFieldContext(contents, pages), firstParagraphOperation, getTocEmptyText };
  const evaluation = contents.getFieldEvaluation(context, "apply");
  const list =
    evaluation.status === "success" && evaluation.result.contentShape === "block" ? evaluation.result : undefined;
  const changes = list ? findChanges(contents, list.nodes) : [];
  const isRight = list !== undefined && !rebuild && !changes.length;
  const canWrite = list !== undefined && !isRight && hasSiblingEntries(contents);
  const changed = canWrite
    ? rebuild
      ? entryParagraphsOf(contents)
      : changes.flatMap(({ lines, words }) => (words ? [] : lines))
    : [];
  for (const number of pageNumbersIn(contents))
    if (!changed.some((line) => line === number.parent)) applyInlineField(number, pages);
  if (canWrite) writeEntries(contents, list, rebuild);
  return isRight || canWrite;
}
