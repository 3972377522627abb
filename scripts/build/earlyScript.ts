import { createHash } from "node:crypto";
import { parse } from "node:path";
import type { Plugin } from "vite";
import { bundleScript } from "./bundleScript.ts";

/**
 * Puts a script in the place of the comment `<!-- early script -->`, which belongs into the head of a page. Nothing is
 * shown before it has run, but the browser reads on meanwhile. It has a file of its own, as our pages run nothing that
 * stands in their HTML.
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
