import { resolve } from "node:path";
import type { Plugin, Rolldown } from "vite";

/** Puts the files that only the developer tools need into a separate folder, which isn't shipped. */
export function devtoolsFolder(): Plugin {
  const tools = `${resolve("devtools").replaceAll("\\", "/")}/`;
  const isTool = (id: string) => id.startsWith(tools);
  /** The modules that only the developer tools import. */
  let modules = new Set<string>();
  /**
   * The names of the files with such modules, and of the others. A style sheet has the name of the file that needs it.
   */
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
