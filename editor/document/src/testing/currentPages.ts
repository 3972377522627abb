import { DocumentLayout, type PageLayout } from "@zorvy/mapper";
import { runToEnd } from "@zorvy/utils";
import type { DocumentNode } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";

const layouts = new WeakMap<DocumentNode, DocumentLayout>();

/** The pages of the editor's document as it is now, for commands that a window would tell what it shows. */
export function currentPages(): readonly PageLayout[] {
  const { document } = commandManager;
  const layout = layouts.get(document) ?? new DocumentLayout(document);
  layouts.set(document, layout);
  runToEnd(layout.update());
  return layout.pages;
}
