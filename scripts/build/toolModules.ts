import { dirname, resolve } from "node:path";
import type { Rolldown } from "vite";

/**
 * Returns the modules that only the developer tools need. The index of a package exports many more modules than the
 * renderers use, so every start would load those for the tools, too.
 */
export function toolModules(pages: readonly string[], context: Rolldown.ChunkingContext): ReadonlySet<string> {
  const folder = `${resolve("devtools").replaceAll("\\", "/")}/`;
  const entries = new Set<string>();
  const shipped = neededBy(pages, context, (id) => !id.startsWith(folder) || !entries.add(id));
  return new Set([...neededBy([...entries], context)].filter((id) => !shipped.has(id)));
}

/**
 * Returns all modules that `roots` need, including dynamic imports. A re-export only counts if a module uses its name.
 */
function neededBy(roots: readonly string[], context: Rolldown.ChunkingContext, follows = (_id: string) => true) {
  const modules = new Set(roots);
  const names = new Set<string>();
  /** Modules that are imported as a whole, so all their re-exports count. */
  const whole = new Set(roots);
  const size = () => modules.size + names.size + whole.size;
  for (let before = -1; before !== size(); ) {
    before = size();
    for (const id of modules) {
      const { importedIds = [], dynamicallyImportedIds = [] } = context.getModuleInfo(id) ?? {};
      const { asked, handedOn, takenWhole } = readImports(id, context);
      for (const name of asked) names.add(name);
      for (const imported of importedIds) {
        const taken = handedOn.get(imported)?.filter(([name]) => whole.has(id) || names.has(name));
        if (taken?.length === 0) continue;
        for (const [, original] of taken ?? []) names.add(original);
        modules.add(imported);
        if (takenWhole.has(imported)) whole.add(imported);
      }
      for (const imported of dynamicallyImportedIds.filter(follows)) {
        modules.add(imported);
        whole.add(imported);
      }
    }
  }
  return modules;
}

interface Imports {
  /** The names that the module itself uses. */
  readonly asked: readonly string[];
  /** The re-exports by their source module: the exported names, and the original names there. */
  readonly handedOn: ReadonlyMap<string, readonly (readonly [name: string, original: string])[]>;
  /** The modules of the same package that are imported or exported as a whole. */
  readonly takenWhole: ReadonlySet<string>;
}

const read = new Map<string, Imports>();

function readImports(id: string, context: Rolldown.ChunkingContext): Imports {
  const known = read.get(id);
  if (known) return known;
  const code = context.getModuleInfo(id)?.code ?? "";
  const idOf = (path: string) => resolve(dirname(id), path).replaceAll("\\", "/");
  const imports = code.matchAll(/\bimport\b[^"';{}]*\{([^}]*)\}\s*from\b/g);
  const exports = code.matchAll(/\bexport\s*\{([^}]*)\}\s*from\s*["'](\.[^"']+)["']/g);
  const namespaces = Array.from(code.matchAll(/\bimport\s*\*\s*as\s+(\w+)/g), ([, name]) => `\\b${name}\\.(\\w+)`);
  const members = namespaces.length ? code.matchAll(new RegExp(namespaces.join("|"), "g")) : [];
  const wholes = code.matchAll(/\bexport\s*\*[^"']*["'](\.[^"']+)["']/g);
  const found = {
    asked: [
      ...Array.from(imports, ([, list]) => readNames(list!).map(([, original]) => original)).flat(),
      ...Array.from(members, ([, ...found]) => found.find(Boolean)!),
    ],
    handedOn: new Map(Array.from(exports, ([, list, path]) => [idOf(path!), readNames(list!)])),
    takenWhole: new Set(Array.from(wholes, ([, path]) => idOf(path!))),
  };
  read.set(id, found);
  return found;
}

/** Parses the names in "one, two as three". */
function readNames(list: string): (readonly [name: string, original: string])[] {
  const entries = list.split(",").map((entry) => entry.trim().split(/\s+as\s+/));
  return entries.flatMap(([original, name = original]) => (original ? [[name!, original] as const] : []));
}
