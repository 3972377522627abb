import { DocumentLayout, type PageLayout } from "@zorvy/mapper";
import { runToEnd } from "@zorvy/utils";
import type { DocumentNode } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";

const layouts = new WeakMap<DocumentNode, DocumentLayout>();

/** Returns the pages of the open document with an up-to-date layout, for commands that need them without a window. */
export function currentPages(): readonly PageLayout[] {
  const { document } = commandManager;
  const layout = layouts.get(document) ?? new DocumentLayout(document);
  layouts.set(document, layout);
  runToEnd(layout.update());
  return layout.pages;
}
