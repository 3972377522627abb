import { build } from "esbuild";
import type { Plugin } from "vite";

const SUFFIX = "?script";

/**
 * `import text from "./bridge.ts?script"` gives the text of a module with all its imports, as one expression whose value
 * is the module's default export. For scripts that run in a page without being loaded by it.
 */
export function scriptText(): Plugin {
  return {
    name: "zorvy:script-text",
    enforce: "pre",
    async load(id) {
      if (!id.endsWith(SUFFIX)) return null;
      const { outputFiles, metafile } = await build({
        entryPoints: [id.slice(0, -SUFFIX.length)],
        bundle: true,
        write: false,
        metafile: true,
        minify: true,
        format: "iife",
        globalName: "script",
        target: "chrome120",
        define: { "process.env.NODE_ENV": '"production"' },
      });
      for (const file of Object.keys(metafile.inputs)) this.addWatchFile(file);
      const text = `(()=>{${outputFiles[0]!.text.trim()}return script.default})()`;
      return `export default ${JSON.stringify(text)}`;
    },
  };
}
