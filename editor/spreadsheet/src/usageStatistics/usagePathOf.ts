import type { ActionPlace, CountedAction } from "@zorvy/editor-shared";

/** What statistics call the actions that have another name here. */
const NAMES: Readonly<Record<string, string>> = {
  exportPdf: "ExportPDF",
  print: "FilePrintOpen",
  newComment: "InsertNewComment",
  showComments: "ShowSidebarComments",
  ConditionalFormatting: "ConditionalFormattingOpenRulesList",
};

/**
 * What an action is counted as: its name, or that of the choice that it was run with, and the place. Keys that are held
 * down to move about the sheet are left out, or they would be nearly all that is counted.
 */
export function usagePathOf(
  { name, label, repeats }: CountedAction,
  place: ActionPlace,
  chosen = NAMES[name] ?? name,
): readonly string[] | undefined {
  return repeats && !label ? undefined : [chosen[0]!.toUpperCase() + chosen.slice(1), place];
}
