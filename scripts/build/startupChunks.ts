import { resolve } from "node:path";
import type { Rolldown } from "vite";
import { toolModules } from "./toolModules.ts";

const EDITORS = ["editor/document/src/index.ts", "editor/spreadsheet/src/index.ts"];

/** What a page loads in one go after its entry: its editor, and then the frame around the document. */
const STAGES = [...EDITORS, "editor/shared/src/frame/parts/index.ts"];

/**
 * Front doors lead to it, but no page packs anything before its document is there, and it fills large tables as it is
 * loaded.
 */
const PACKER = "/node_modules/fflate/";

/**
 * Keeps what starts together in few files. By itself the bundler cuts out a file for every piece that two components
 * share which load on first use, and a window would ask for a hundred files before it shows its document.
 */
export function startupChunks(pages: readonly string[]): Rolldown.CodeSplittingGroup {
  const idOf = (path: string) => resolve(path).replaceAll("\\", "/");
  const roots = [...pages, ...STAGES].map(idOf);
  const pagesFolder = `${idOf("renderer")}/`;
  let tools: ReadonlySet<string> | undefined;
  let reached: Set<string>[] | undefined;
  let reachedLater: Set<string>[] | undefined;
  return {
    includeDependenciesRecursively: false,
    name(id, context) {
      // What belongs to a page starts it. Another page that borrows a neighbour from the same file must not run that.
      if (id.startsWith(pagesFolder) || id.includes(PACKER)) return null;
      reached ??= roots.map((root) => importedBy(root, context));
      const needs = reached.map((modules) => modules.has(id));
      if (!needs.includes(true) || roots.includes(id)) return null;
      tools ??= toolModules(pages.map(idOf), context);
      if (tools.has(id)) return null;
      // What one editor starts with, the other may load on first use. It must not get the whole first editor with it.
      reachedLater ??= EDITORS.map((editor) => importedBy(idOf(editor), context, true));
      const isShared = reachedLater.every((modules) => modules.has(id));
      return `start-${needs.map(Number).join("")}${isShared ? "-shared" : ""}`;
    },
  };
}

/** All modules behind one; with `later`, also those that load on first use. */
function importedBy(root: string, context: Rolldown.ChunkingContext, later = false): Set<string> {
  const modules = new Set([root]);
  for (const id of modules) {
    const { importedIds = [], dynamicallyImportedIds = [] } = context.getModuleInfo(id) ?? {};
    for (const imported of importedIds) modules.add(imported);
    if (later) for (const imported of dynamicallyImportedIds) modules.add(imported);
  }
  return modules;
}
