import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { Plugin } from "vite";

const SOURCES = ["packages", "ui", "editor", "served", "devtools", "renderer"];
const DECLARATION = /^(?:export )?const (\w+) = service[<(]/gm;

/**
 * Makes the names of a page's services available to the developer tools, because classes lose their names in the build.
 * Each service gets the index of its name, and `SERVICE_NAMES` is replaced by all names, so that normal pages only
 * contain the numbers.
 */
export function serviceNames(): Plugin {
  let names: string[] = [];
  return {
    name: "zorvy:service-names",
    buildStart() {
      const files = SOURCES.flatMap((folder) =>
        readdirSync(folder, { recursive: true, encoding: "utf8" })
          .filter((path) => /\.tsx?$/.test(path) && !path.includes("node_modules"))
          .map((path) => join(folder, path)),
      );
      const found = files.flatMap((file) => [...readFileSync(file, "utf8").matchAll(DECLARATION)]);
      names = [...new Set(found.map(([, name]) => name!))].sort();
    },
    transform(code) {
      if (/\bSERVICE_NAMES\b/.test(code)) {
        return { code: code.replace(/\bSERVICE_NAMES\b/g, JSON.stringify(names)), map: null };
      }
      if (!/ = service\(/.test(code)) return;
      let changed = code;
      // From the last one to the first, because each change moves the code after it.
      for (const statement of this.parse(code).body.toReversed()) {
        const declaration = statement.type === "ExportNamedDeclaration" ? statement.declaration : statement;
        if (declaration?.type !== "VariableDeclaration") continue;
        const { id, init } = declaration.declarations[0]!;
        if (id.type !== "Identifier" || init?.type !== "CallExpression" || !names.includes(id.name)) continue;
        if (init.callee.type !== "Identifier" || init.callee.name !== "service") continue;
        const options = init.arguments.length > 1 ? "" : ", 0";
        changed = `${changed.slice(0, init.end - 1)}${options}, ${names.indexOf(id.name)}${changed.slice(init.end - 1)}`;
      }
      return { code: changed, map: null };
    },
  };
}
