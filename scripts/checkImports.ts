/**
 * Fails when an import goes up the list of folders, reaches past a package's front door, uses a package that its own
 * package.json doesn't name, loads with a page what only some pages need, or closes a cycle between modules.
 */
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { builtinModules } from "node:module";
import { dirname, join, relative, resolve } from "node:path";
import { parseSync } from "oxc-parser";

/** Folders from the ground up: each may import only from folders above it here. */
const LAYERS = [
  "packages/utils",
  "packages/signals",
  "packages/constants",
  "packages/i18n",
  "packages/ooxmlTransformer",
  "packages/xsd-types",
  "packages/core-contracts",
  "packages/ranges",
  "packages/formulas",
  "packages/workbook",
  "packages/instructions",
  "packages/sheet-operations",
  "packages/calculation",
  "packages/graphics",
  "packages/zizove",
  "packages/mapper",
  "packages/core",
  "packages/grid",
  "packages/desktop-ipc",
  "packages/desktop-shell",
  "packages/updater",
  "packages/desktop",
  "src/conversion",
  "src/printing",
  "src/updater",
  "src/main",
  "ui/design-system",
  "editor/shared",
  "editor/document",
  "editor/spreadsheet",
  // Local files never need these, so pages import them on demand only.
  "packages/egwalker",
  "packages/sdrf",
  "packages/session-client",
  "editor/document-crdt",
  "editor/session",
  "services-menu",
  "promotions",
  "devtools",
  "renderer/landing_window",
  "renderer/print_window",
  "renderer/document_window",
  "renderer/spreadsheet_window",
];

const FIRST_ON_DEMAND = LAYERS.indexOf("packages/egwalker");

const root = process.cwd();

interface Workspace {
  folder: string;
  layer: number;
  dependencies: Set<string>;
}

const problems: string[] = [];
const workspaces = new Map<string, Workspace>();
const groups = ["packages", "src", "ui", "editor", "renderer"];
const folders = groups.flatMap((group) => readdirSync(join(root, group)).map((name) => `${group}/${name}`));
for (const folder of [...folders, "services-menu", "promotions", "devtools"]) {
  const file = join(root, folder, "package.json");
  if (!existsSync(file)) continue;
  const { name, dependencies, devDependencies } = JSON.parse(readFileSync(file, "utf8"));
  const layer = LAYERS.indexOf(folder);
  if (layer < 0) problems.push(`${folder} has no place in the list of folders (scripts/checkImports.ts)`);
  workspaces.set(name, { folder, layer, dependencies: new Set(Object.keys({ ...dependencies, ...devDependencies })) });
}

/** Runtime imports between modules of one package, for the search for cycles. */
const graph = new Map<string, string[]>();

for (const workspace of workspaces.values()) {
  for (const file of sourceFiles(join(root, workspace.folder))) checkFile(file, workspace);
}
reportCycles();

if (problems.length) {
  console.error(problems.join("\n"));
  console.error(`\n${problems.length} import problem${problems.length > 1 ? "s" : ""}`);
  process.exit(1);
}

function* sourceFiles(folder: string): Generator<string> {
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    if (entry.name === "node_modules" || entry.name === "dist") continue;
    const path = join(folder, entry.name);
    if (entry.isDirectory()) yield* sourceFiles(path);
    else if (/\.tsx?$/.test(entry.name)) yield path;
  }
}

function checkFile(file: string, workspace: Workspace) {
  const runtimeImports: string[] = [];
  graph.set(file, runtimeImports);
  const { module } = parseSync(file, readFileSync(file, "utf8"));
  const found: { specifier: string; runtime: boolean }[] = [
    ...module.staticImports.map((found) => ({
      specifier: found.moduleRequest.value,
      runtime: !found.entries.length || found.entries.some((entry) => !entry.isType),
    })),
    ...module.staticExports.flatMap((found) =>
      found.entries
        .filter((entry) => entry.moduleRequest)
        .map((entry) => ({ specifier: entry.moduleRequest!.value, runtime: !entry.isType })),
    ),
  ];
  for (const { specifier, runtime } of found) {
    // Benchmarks take their type from the script that runs them.
    if (!runtime && specifier.endsWith("/scripts/build/benchmark.ts")) continue;
    if (specifier.startsWith(".")) {
      const target = resolveModule(resolve(dirname(file), specifier));
      if (relative(join(root, workspace.folder), resolve(dirname(file), specifier)).startsWith("..")) {
        complain(file, `reaches out of its package to ${specifier}`);
      } else if (target && runtime) runtimeImports.push(target);
    } else checkPackageImport(file, workspace, specifier, runtime);
  }
}

function checkPackageImport(file: string, workspace: Workspace, specifier: string, runtime: boolean) {
  if (specifier.startsWith("node:") || builtinModules.includes(specifier)) return;
  const name = specifier
    .split("/")
    .slice(0, specifier.startsWith("@") ? 2 : 1)
    .join("/");
  const target = workspaces.get(name);
  if (target === workspace) return complain(file, `imports its own package by name`);
  if (target && target.layer >= workspace.layer) complain(file, `imports ${name}, which stands below it`);
  if (runtime && target && target.layer >= FIRST_ON_DEMAND && workspace.folder.startsWith("renderer/")) {
    complain(file, `imports ${name} statically, which local files never need`);
  }
  const isTestTool = /\.(test|bench|e2e)\.tsx?$/.test(file) && !target;
  if (!isTestTool && !workspace.dependencies.has(name) && !workspace.dependencies.has(`@types/${name}`)) {
    complain(file, `imports ${name}, which its package.json doesn't name`);
  }
}

function resolveModule(path: string): string | undefined {
  return [path, `${path}.ts`, `${path}.tsx`, join(path, "index.ts")].find(
    (candidate) => /\.tsx?$/.test(candidate) && existsSync(candidate),
  );
}

/** Depth-first search; each cycle is named once, at the import that closes it. */
function reportCycles() {
  const finished = new Set<string>();
  const path: string[] = [];
  const onPath = new Set<string>();
  const visit = (file: string) => {
    if (finished.has(file)) return;
    path.push(file);
    onPath.add(file);
    for (const target of graph.get(file) ?? []) {
      if (onPath.has(target)) {
        const cycle = [...path.slice(path.indexOf(target)), target].map((member) => relative(root, member));
        problems.push(`import cycle: ${cycle.join(" → ")}`);
      } else visit(target);
    }
    path.pop();
    onPath.delete(file);
    finished.add(file);
  };
  for (const file of graph.keys()) visit(file);
}

function complain(file: string, text: string) {
  problems.push(`${relative(root, file)} ${text}`);
}
