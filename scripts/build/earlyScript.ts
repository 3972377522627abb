import { createHash } from "node:crypto";
import { parse } from "node:path";
import type { Plugin } from "vite";
import { bundleScript } from "./bundleScript.ts";

/**
 * Replaces the comment `<!-- early script -->` in the head of a page by a script. The page isn't rendered before it has
 * run, but the browser continues to parse. The script is a separate file, because the pages don't allow inline scripts.
 */
export function earlyScript(entry: string): Plugin {
  let fileName: string;
  return {
    name: "zorvy:early-script",
    async buildStart() {
      const { text } = await bundleScript(entry);
      const hash = createHash("sha256").update(text).digest("hex").slice(0, 8);
      fileName = `assets/${parse(entry).name}-${hash}.js`;
      this.emitFile({ type: "asset", fileName, source: text });
    },
    transformIndexHtml: {
      order: "post",
      handler: (html) =>
        html.replace("<!-- early script -->", `<script async blocking="render" src="/${fileName}"></script>`),
    },
  };
}
