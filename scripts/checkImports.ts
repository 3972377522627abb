/**
 * Fails when an import goes up the order of packages or of the folders inside one, reaches past a package's front door,
 * takes test tools into the product, uses a package that its own package.json doesn't name, loads with a page what only
 * some pages need, or closes a cycle between modules; and when a door shows a name that nobody outside uses.
 */
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { builtinModules } from "node:module";
import { dirname, join, relative, resolve } from "node:path";
import { parseSync } from "oxc-parser";
import { FIRST_ON_DEMAND, FOLDERS, FREE_TYPES, PACKAGES, UNSETTLED } from "./folderOrder.ts";

const root = process.cwd();

interface Workspace {
  name: string;
  folder: string;
  layer: number;
  dependencies: Set<string>;
  /** The modules that the package shows, by what an import of them says. */
  doors: Map<string, string>;
}

const problems: string[] = [];
const workspaces = new Map<string, Workspace>();
const groups = ["packages", "src", "ui", "editor", "renderer"];
const folders = groups.flatMap((group) => readdirSync(join(root, group)).map((name) => `${group}/${name}`));
for (const folder of [...folders, "services-menu", "promotions", "devtools"]) {
  const file = join(root, folder, "package.json");
  if (!existsSync(file)) continue;
  const { name, dependencies, devDependencies, exports = {} } = JSON.parse(readFileSync(file, "utf8"));
  const layer = PACKAGES.indexOf(folder);
  if (layer < 0) problems.push(`${folder} has no place in the list of packages in scripts/folderOrder.ts`);
  const doors = new Map<string, string>();
  for (const [door, target] of Object.entries<string>(exports)) {
    if (/\.tsx?$/.test(target)) doors.set(`${name}${door.slice(1)}`, join(root, folder, target));
  }
  const named = new Set(Object.keys({ ...dependencies, ...devDependencies }));
  workspaces.set(name, { name, folder, layer, dependencies: named, doors });
}

/** Runtime imports between modules of one package, for the search for cycles. */
const graph = new Map<string, string[]>();

/** What the product takes from each door, and what its tests take; "*" stands for everything. */
const productUses = new Map<string, Set<string>>();
const testUses = new Map<string, Set<string>>();

for (const workspace of workspaces.values()) {
  for (const file of sourceFiles(join(root, workspace.folder))) checkFile(file, workspace);
}
for (const file of sourceFiles(join(root, "scripts"))) noteUses(file, undefined);
reportCycles();
for (const workspace of workspaces.values()) reportUnusedExports(workspace);

if (problems.length) {
  const distinct = [...new Set(problems)];
  console.error(distinct.join("\n"));
  console.error(`\n${distinct.length} import problem${distinct.length > 1 ? "s" : ""}`);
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

/** Tests and their tools see everything; nothing of this reaches a user. */
function isForTests(file: string): boolean {
  return /\.(test|bench|e2e)\.tsx?$/.test(file) || relative(root, file).split("/").includes("testing");
}

interface Import {
  specifier: string;
  names: string[];
  runtime: boolean;
}

function importsOf(file: string): Import[] {
  const { module } = parseSync(file, readFileSync(file, "utf8"));
  return [
    ...module.staticImports.map((found) => ({
      specifier: found.moduleRequest.value,
      names: found.entries.map((entry) => entry.importName.name ?? "*"),
      runtime: !found.entries.length || found.entries.some((entry) => !entry.isType),
    })),
    ...module.staticExports.flatMap((found) =>
      found.entries
        .filter((entry) => entry.moduleRequest)
        .map((entry) => ({
          specifier: entry.moduleRequest!.value,
          names: [entry.importName.name ?? "*"],
          runtime: !entry.isType,
        })),
    ),
  ];
}

function checkFile(file: string, workspace: Workspace) {
  const runtimeImports: string[] = [];
  graph.set(file, runtimeImports);
  for (const { specifier, runtime } of noteUses(file, workspace)) {
    // Benchmarks take their type from the script that runs them.
    if (!runtime && specifier.endsWith("/scripts/build/benchmark.ts")) continue;
    if (!specifier.startsWith(".")) {
      checkPackageImport(file, workspace, specifier, runtime);
      continue;
    }
    const path = resolve(dirname(file), specifier);
    if (relative(join(root, workspace.folder), path).startsWith("..")) {
      complain(file, `reaches out of its package to ${specifier}`);
      continue;
    }
    const target = resolveModule(path);
    if (target && runtime) runtimeImports.push(target);
    if (target && !UNSETTLED.has(workspace.folder)) checkFolders(file, target, workspace, runtime);
  }
}

function checkFolders(file: string, target: string, workspace: Workspace, runtime: boolean) {
  if (isForTests(file)) return;
  if (isForTests(target)) return complain(file, `takes ${relative(root, target)} into the product`);
  if (!runtime && FREE_TYPES.includes(workspace.folder)) return;
  const order = Object.keys(FOLDERS).find((folder) => file.startsWith(`${join(root, folder)}/`));
  if (order === undefined) {
    if (dirname(file) !== dirname(target))
      problems.push(`${workspace.folder} has no order of its folders in scripts/folderOrder.ts`);
    return;
  }
  const own = placeIn(order, file);
  const other = placeIn(order, target);
  if (own && other && own.index < other.index) complain(file, `imports ${other.name}, which stands below ${own.name}`);
}

/** Where a module stands among its package's folders; undefined when that is the fault complained of. */
function placeIn(folder: string, file: string): { name: string; index: number } | undefined {
  const entries = FOLDERS[folder]!.split("<").map((entry) => entry.trim());
  const path = relative(join(root, folder), file);
  const fitting = entries.filter((entry) => path === entry || path.startsWith(`${entry}/`));
  const name = fitting.sort((one, other) => other.length - one.length)[0];
  if (name !== undefined) return { name, index: entries.indexOf(name) };
  if (!path.includes("/")) return { name: path, index: entries.length };
  complain(dirname(file), `has no place in the order of ${folder} in scripts/folderOrder.ts`);
}

function checkPackageImport(file: string, workspace: Workspace, specifier: string, runtime: boolean) {
  if (specifier.startsWith("node:") || builtinModules.includes(specifier)) return;
  const name = packageOf(specifier);
  const target = workspaces.get(name);
  if (target === workspace) return complain(file, `imports its own package by name`);
  if (target && target.layer >= workspace.layer) complain(file, `imports ${name}, which stands below it`);
  if (runtime && target && target.layer >= FIRST_ON_DEMAND && workspace.folder.startsWith("renderer/")) {
    complain(file, `imports ${name} statically, which local files never need`);
  }
  if (specifier === `${name}/testing` && !isForTests(file)) complain(file, `takes ${specifier} into the product`);
  const isTestTool = /\.(test|bench|e2e)\.tsx?$/.test(file) && !target;
  if (!isTestTool && !workspace.dependencies.has(name) && !workspace.dependencies.has(`@types/${name}`)) {
    complain(file, `imports ${name}, which its package.json doesn't name`);
  }
}

function packageOf(specifier: string): string {
  return specifier
    .split("/")
    .slice(0, specifier.startsWith("@") ? 2 : 1)
    .join("/");
}

/** Returns a module's static imports, once it has noted what the module uses of other packages. */
function noteUses(file: string, workspace: Workspace | undefined): Import[] {
  const imports = importsOf(file);
  const uses = isForTests(file) ? testUses : productUses;
  const note = (specifier: string, names: Iterable<string>) => {
    if (!workspaces.has(packageOf(specifier)) || packageOf(specifier) === workspace?.name) return;
    const known = uses.get(specifier) ?? new Set();
    uses.set(specifier, known);
    for (const name of names) known.add(name);
  };
  for (const { specifier, names } of imports) note(specifier, names);
  const text = readFileSync(file, "utf8");
  // What is loaded on demand is taken apart in many ways, so each word of such a module counts.
  for (const [, specifier] of text.matchAll(/\bimport\(\s*"([^"]+)"/g)) note(specifier!, text.match(/[\w$]+/g) ?? []);
  return imports;
}

function reportUnusedExports({ folder, doors }: Workspace) {
  if (UNSETTLED.has(folder)) return;
  for (const [specifier, file] of doors) {
    const used = new Set(productUses.get(specifier));
    // Scripts count with the product, but may take test tools as tests do.
    if (specifier.endsWith("/testing")) for (const name of testUses.get(specifier) ?? []) used.add(name);
    if (used.has("*")) continue;
    const { module } = parseSync(file, readFileSync(file, "utf8"));
    const shown = module.staticExports.flatMap((found) => found.entries.map((entry) => entry.exportName.name));
    const unused = shown.filter((name) => name && !used.has(name));
    if (unused.length) complain(file, `shows what no other package uses: ${unused.join(", ")}`);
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
