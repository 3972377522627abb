import { readFileSync } from "node:fs";
import type { Plugin } from "vite";

/**
 * Puts what several pages have in common in the place of a comment that names its file in `renderer`: `<!-- include
 * bars.html -->`.
 */
export function includeHtml(): Plugin {
  return {
    name: "zorvy:include-html",
    transformIndexHtml: {
      order: "pre",
      handler: (html) =>
        html.replace(/<!-- include (\S+) -->/g, (_, file: string) => readFileSync(`renderer/${file}`, "utf8")),
    },
  };
}
