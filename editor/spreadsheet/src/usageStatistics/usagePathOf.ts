import type { ActionPlace, CountedAction } from "@zorvy/editor-shared";

/** The names of actions in the usage statistics, if they differ. */
const NAMES: Readonly<Record<string, string>> = {
  exportPdf: "ExportPDF",
  print: "FilePrintOpen",
  newComment: "InsertNewComment",
  showComments: "ShowSidebarComments",
  ConditionalFormatting: "ConditionalFormattingOpenRulesList",
};

/**
 * Returns the path of an action in the usage statistics: its name, or that of the chosen option, and the place. Keys
 * that move the selection are excluded, because they would outnumber everything else.
 */
export function usagePathOf(
  { name, label, repeats }: CountedAction,
  place: ActionPlace,
  chosen = NAMES[name] ?? name,
): readonly string[] | undefined {
  return repeats && !label ? undefined : [chosen[0]!.toUpperCase() + chosen.slice(1), place];
}
