import type { ParagraphOperation, TocNode } from "@zorvy/zizove";
import { applyInlineField } from "../applyInlineField.ts";
import { createPageFieldContext, type FieldPages } from "../createPageFieldContext.ts";
import { pageNumbersIn, paragraphsOf } from "./entries.ts";
import { findChanges } from "./findChanges.ts";
import { t } from "./messages.ts";
import { canOwnParagraphs, writeEntries } from "./writeEntries.ts";

export interface ContentsOptions {
  /** Writes the entries anew even if they list the right headings. */
  readonly rebuild?: boolean;
  readonly firstParagraphOperation?: ParagraphOperation;
}

/**
 * Makes a table of contents list the headings as they are now, within a command. Entries that do so already stay, with
 * the user's formatting, and get the numbers of their pages. Returns whether it lists them: a table of figures can't be
 * made here.
 */
export function applyContents(
  contents: TocNode,
  pages: FieldPages,
  { rebuild, firstParagraphOperation }: ContentsOptions = {},
): boolean {
  const getTocEmptyText = () => [{ nodeType: "text", value: t("no_headings") } as const];
  const context = { ...createPageFieldContext(contents, pages), firstParagraphOperation, getTocEmptyText };
  const evaluation = contents.getFieldEvaluation(context, "apply");
  const list =
    evaluation.status === "success" && evaluation.result.contentShape === "block" ? evaluation.result : undefined;
  const changes = list ? findChanges(contents, list.nodes) : [];
  const isRight = list !== undefined && !rebuild && !changes.length;
  const canWrite = list !== undefined && !isRight && canOwnParagraphs(contents);
  const changed = canWrite
    ? rebuild
      ? paragraphsOf(contents)
      : changes.flatMap(({ lines, words }) => (words ? [] : lines))
    : [];
  for (const number of pageNumbersIn(contents))
    if (!changed.some((line) => line === number.parent)) applyInlineField(number, pages);
  if (canWrite) writeEntries(contents, list, rebuild);
  return isRight || canWrite;
}
