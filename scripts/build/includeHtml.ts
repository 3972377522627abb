import { readFileSync } from "node:fs";
import type { Plugin } from "vite";

/**
 * Replaces comments such as `<!-- include bars.html -->` by that file in `renderer`, for HTML that several pages share.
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
