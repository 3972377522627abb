import { resolve } from "node:path";
import type { Rolldown } from "vite";
import { toolModules } from "./toolModules.ts";

const EDITORS = ["editor/document/src/index.ts", "editor/spreadsheet/src/index.ts"];

/** The parts that a renderer loads after its entry: its editor, and then the frame around the document. */
const STAGES = [...EDITORS, "editor/shared/src/frame/parts/index.ts"];

/**
 * Pages import this module indirectly but don't use it before their document is open, and loading it takes time because
 * it fills large tables.
 */
const PACKER = "/node_modules/fflate/";

/**
 * Combines the code that is needed at the start to a few files. By default, the bundler creates a file for every piece
 * of code that two lazy components share, so that a window would load a hundred files before it shows its document.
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
      // Modules of a renderer start it when they run. They must not be in a file from which another renderer imports
      // something.
      if (id.startsWith(pagesFolder) || id.includes(PACKER)) return null;
      reached ??= roots.map((root) => importedBy(root, context));
      const needs = reached.map((modules) => modules.has(id));
      if (!needs.includes(true) || roots.includes(id)) return null;
      tools ??= toolModules(pages.map(idOf), context);
      if (tools.has(id)) return null;
      // Code that one editor needs at the start may be loaded on demand by the other, which must not load the whole
      // first editor for that.
      reachedLater ??= EDITORS.map((editor) => importedBy(idOf(editor), context, true));
      const isShared = reachedLater.every((modules) => modules.has(id));
      return `start-${needs.map(Number).join("")}${isShared ? "-shared" : ""}`;
    },
  };
}

/** Returns all modules that `root` imports, directly or indirectly. With `later`, also dynamic imports. */
function importedBy(root: string, context: Rolldown.ChunkingContext, later = false): Set<string> {
  const modules = new Set([root]);
  for (const id of modules) {
    const { importedIds = [], dynamicallyImportedIds = [] } = context.getModuleInfo(id) ?? {};
    for (const imported of importedIds) modules.add(imported);
    if (later) for (const imported of dynamicallyImportedIds) modules.add(imported);
  }
  return modules;
}
