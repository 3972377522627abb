import { PageReferenceIdentity, type ParagraphOperation, type TocNode } from "@zorvy/zizove";
import { applyInlineField } from "../applyInlineField.ts";
import { createPageFieldContext, type FieldPages } from "../createPageFieldContext.ts";
import { isStanding } from "../fieldsAround.ts";
import { paragraphsOf } from "./entries.ts";
import { findChanges } from "./findChanges.ts";
import { t } from "./messages.ts";
import { canOwnParagraphs, writeEntries } from "./writeEntries.ts";

export interface ContentsOptions {
  /** Writes the entries anew even if they list the right headings. */
  readonly rebuild?: boolean;
  readonly firstParagraphOperation?: ParagraphOperation;
}

/**
 * Makes a table of contents list the headings as they are now, within a command. Entries that all do so already are "kept", with
 * the user's formatting and their old page numbers. "unsupported" is one that can't be made here, as a table of figures.
 */
export function applyContents(
  contents: TocNode,
  pages: FieldPages,
  { rebuild, firstParagraphOperation }: ContentsOptions = {},
): "rebuilt" | "kept" | "unsupported" {
  const getTocEmptyText = () => [{ nodeType: "text", value: t("no_headings") } as const];
  const context = { ...createPageFieldContext(contents, pages), firstParagraphOperation, getTocEmptyText };
  const evaluation = contents.getFieldEvaluation(context, "apply");
  if (evaluation.status !== "success" || evaluation.result.contentShape !== "block") return "unsupported";
  const changes = findChanges(contents, evaluation.result.nodes);
  if (!rebuild && !changes.length) return "kept";
  if (!canOwnParagraphs(contents)) return "unsupported";
  const changed = new Set(changes.flatMap(({ lines }) => lines));
  const staying = rebuild ? [] : paragraphsOf(contents).filter((line) => !changed.has(line));
  for (const node of staying.flatMap((line) => [...line.children]))
    if (PageReferenceIdentity.is(node) && isStanding(node) && !node.fldLock) applyInlineField(node, pages);
  writeEntries(contents, evaluation.result, rebuild);
  return "rebuilt";
}
