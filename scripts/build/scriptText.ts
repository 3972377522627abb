import type { Plugin } from "vite";
import { bundleScript } from "./bundleScript.ts";

const SUFFIX = "?script";

/**
 * `import text from "./bridge.ts?script"` returns the bundled text of a module, as an expression with the value of its
 * default export. For scripts that are run in a page without being loaded by it.
 */
export function scriptText(): Plugin {
  return {
    name: "zorvy:script-text",
    enforce: "pre",
    async load(id) {
      if (!id.endsWith(SUFFIX)) return null;
      const { text, files } = await bundleScript(id.slice(0, -SUFFIX.length), { globalName: "script" });
      for (const file of files) this.addWatchFile(file);
      return `export default ${JSON.stringify(`(()=>{${text}return script.default})()`)}`;
    },
  };
}
