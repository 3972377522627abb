import { dirname, resolve } from "node:path";
import type { Rolldown } from "vite";

/**
 * The modules that nobody but the developer tools asks for. A package's front door hands on many more than users' pages
 * need, and each start would bring along all that the tools take from there.
 */
export function toolModules(pages: readonly string[], context: Rolldown.ChunkingContext): ReadonlySet<string> {
  const folder = `${resolve("devtools").replaceAll("\\", "/")}/`;
  const entries = new Set<string>();
  const shipped = neededBy(pages, context, (id) => !id.startsWith(folder) || !entries.add(id));
  return new Set([...neededBy([...entries], context)].filter((id) => !shipped.has(id)));
}

/**
 * All modules behind some, those that load on first use too. What one only hands on counts when somebody asks for its
 * name.
 */
function neededBy(roots: readonly string[], context: Rolldown.ChunkingContext, follows = (_id: string) => true) {
  const modules = new Set(roots);
  const names = new Set<string>();
  /** From here everything is handed on, since somebody has taken all of it. */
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
  /** The names that the module uses itself. */
  readonly asked: readonly string[];
  /** By the modules that it comes from: the names under which something is handed on, and those that it has there. */
  readonly handedOn: ReadonlyMap<string, readonly (readonly [name: string, original: string])[]>;
  /** The modules of its own package that it takes or hands on as a whole. */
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

/** Of "one, two as three". */
function readNames(list: string): (readonly [name: string, original: string])[] {
  const entries = list.split(",").map((entry) => entry.trim().split(/\s+as\s+/));
  return entries.flatMap(([original, name = original]) => (original ? [[name!, original] as const] : []));
}
