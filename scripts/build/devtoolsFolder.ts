import { resolve } from "node:path";
import type { Plugin, Rolldown } from "vite";

/** Puts the files that only the developers' tools need into a folder of their own. The pages do without it. */
export function devtoolsFolder(): Plugin {
  const tools = `${resolve("devtools").replaceAll("\\", "/")}/`;
  const isTool = (id: string) => id.startsWith(tools);
  /** The modules that only the tools have brought in. */
  let modules = new Set<string>();
  /** Of the files with such modules, and of the others. A style sheet is named after the file that needs it. */
  const names = { devtools: new Set<string>(), assets: new Set<string>() };

  return {
    name: "zorvy:devtools-folder",
    buildEnd() {
      const ids = [...this.getModuleIds()];
      const importsOf = (id: string) => {
        const { importedIds = [], dynamicallyImportedIds = [] } = this.getModuleInfo(id) ?? {};
        return [...importedIds, ...dynamicallyImportedIds];
      };
      const shipped = new Set(ids.filter((id) => this.getModuleInfo(id)?.isEntry));
      for (const id of shipped) for (const imported of importsOf(id)) if (!isTool(imported)) shipped.add(imported);
      modules = new Set(ids.filter(isTool));
      for (const id of modules) for (const imported of importsOf(id)) if (!shipped.has(imported)) modules.add(imported);
    },
    outputOptions: (options) => ({
      ...options,
      chunkFileNames({ name, facadeModuleId, moduleIds }: Rolldown.PreRenderedChunk) {
        const folder = [facadeModuleId ?? "", ...moduleIds].some((id) => modules.has(id)) ? "devtools" : "assets";
        names[folder].add(`${name}.css`);
        return `${folder}/[name]-[hash].js`;
      },
      assetFileNames({ names: [name = ""] }) {
        const isOfTools = names.devtools.has(name) && !names.assets.has(name);
        return `${isOfTools ? "devtools" : "assets"}/[name]-[hash][extname]`;
      },
    }),
  };
}
