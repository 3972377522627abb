/**
 * Fails if an import violates the order of packages or of their folders, uses an internal module of another package,
 * uses test tools in the product, uses a package that isn't in package.json, loads code with a page that only some
 * pages need, exceeds the limit for a page's start, or closes a cycle between modules. Also fails if a package exports
 * a name that no other package uses.
 */
import { existsSync, readdirSync, readFileSync, statSync } from "node:fs";
import { builtinModules } from "node:module";
import { dirname, join, relative, resolve } from "node:path";
import { parseSync } from "oxc-parser";
import { FIRST_ON_DEMAND, FOLDERS, LATE_IMPORTS, PACKAGES, START_LIMITS } from "./folderOrder.ts";
import { OFFERED_NAMES } from "./offeredNames.ts";

const root = process.cwd();

interface Workspace {
  name: string;
  folder: string;
  layer: number;
  dependencies: Set<string>;
  /** The public modules of the package, by their import specifiers. */
  doors: Map<string, string>;
}

/** When the imported module is needed: together with the importing one, later, or only for type checking. */
type Need = "at once" | "on demand" | "as types";

interface Import {
  specifier: string;
  /** `undefined` means all exports. */
  names: string[] | undefined;
  need: Need;
}

interface Module {
  file: string;
  /** Tests and their tools may import everything, because they aren't shipped. */
  isForTests: boolean;
  imports: Import[];
  /** The names that the module exports directly. */
  shown: string[];
  /** The modules that are exported as a whole: `export * from "./core.ts"`. */
  passedOn: string[];
}

const problems = new Set<string>();
/** The development dependencies in the root's package.json, which all tests may use. */
const testTools = new Set(Object.keys(JSON.parse(readFileSync(join(root, "package.json"), "utf8")).devDependencies));
const workspaces = readWorkspaces();
const modules = new Map<string, Module>();
for (const folder of [...[...workspaces.values()].map((workspace) => workspace.folder), "scripts"]) {
  for (const file of sourceFiles(join(root, folder))) modules.set(file, readModule(file));
}

for (const workspace of workspaces.values()) {
  const own = modulesIn(workspace.folder);
  for (const module of own) {
    for (const found of module.imports) checkImport(module, found, workspace);
  }
  checkPlaces(workspace, own);
}
reportCycles();
reportHeavyStarts();
reportUnusedExports();

if (problems.size) {
  console.error([...problems].join("\n"));
  console.error(`\n${problems.size} import problem${problems.size > 1 ? "s" : ""}`);
  process.exit(1);
}

function readWorkspaces(): Map<string, Workspace> {
  const found = new Map<string, Workspace>();
  const groups = ["packages", "src", "ui", "editor", "served", "renderer"];
  const folders = groups.flatMap((group) => readdirSync(join(root, group)).map((name) => `${group}/${name}`));
  for (const folder of [...folders, "devtools"]) {
    const file = join(root, folder, "package.json");
    if (!existsSync(file)) continue;
    const { name, dependencies, devDependencies, exports = {} } = JSON.parse(readFileSync(file, "utf8"));
    const layer = PACKAGES.indexOf(folder);
    if (layer < 0) problems.add(`${folder} has no place in the list of packages in scripts/folderOrder.ts`);
    const doors = new Map<string, string>();
    for (const [door, target] of Object.entries<string>(exports)) {
      if (/\.tsx?$/.test(target)) doors.set(`${name}${door.slice(1)}`, join(root, folder, target));
    }
    const named = new Set(Object.keys({ ...dependencies, ...devDependencies }));
    found.set(name, { name, folder, layer, dependencies: named, doors });
  }
  return found;
}

function* sourceFiles(folder: string): Generator<string> {
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    if (entry.name === "node_modules" || entry.name === "dist") continue;
    const path = join(folder, entry.name);
    if (entry.isDirectory()) yield* sourceFiles(path);
    else if (/\.tsx?$/.test(entry.name)) yield path;
  }
}

function readModule(file: string): Module {
  const text = readFileSync(file, "utf8");
  const { staticImports, staticExports } = parseSync(file, text).module;
  const imports: Import[] = staticImports.map(({ moduleRequest, entries }) => ({
    specifier: moduleRequest.value,
    names: entries.some((entry) => entry.importName.kind === "NamespaceObject")
      ? wordsOf(text)
      : entries.map((entry) => entry.importName.name ?? "default"),
    need: entries.length && entries.every((entry) => entry.isType) ? "as types" : "at once",
  }));
  const shown: string[] = [];
  const passedOn: string[] = [];
  for (const entry of staticExports.flatMap((found) => found.entries)) {
    if (entry.exportName.kind !== "None") shown.push(entry.exportName.name ?? "default");
    if (!entry.moduleRequest) continue;
    const specifier = entry.moduleRequest.value;
    if (entry.exportName.kind === "None") passedOn.push(specifier);
    const names = entry.importName.name === null ? undefined : [entry.importName.name];
    imports.push({ specifier, names, need: entry.isType ? "as types" : "at once" });
  }
  // The used names of dynamic imports can't be determined, so each word of the importing module counts as one.
  for (const [, type, specifier] of text.matchAll(/(\btypeof\s+)?\bimport\(\s*"([^"]+)"/g)) {
    imports.push({ specifier: specifier!, names: wordsOf(text), need: type ? "as types" : "on demand" });
  }
  for (const [, specifier] of text.matchAll(/\bnew URL\(\s*"(\.[^"]+\.ts)",\s*import\.meta\.url/g)) {
    imports.push({ specifier: specifier!, names: [], need: "on demand" });
  }
  return { file, isForTests: isForTests(file), imports, shown, passedOn };
}

function wordsOf(text: string): string[] {
  return text.match(/[\w$]+/g) ?? [];
}

function isForTests(file: string): boolean {
  return /\.(test|bench)\.tsx?$/.test(file) || relative(root, file).split("/").includes("testing");
}

function modulesIn(folder: string): Module[] {
  return [...modules.values()].filter((module) => module.file.startsWith(`${join(root, folder)}/`));
}

function checkImport(module: Module, { specifier, need }: Import, workspace: Workspace) {
  if (!specifier.startsWith(".")) return checkPackageImport(module, specifier, need, workspace);
  // Benchmarks import their type from the script that runs them.
  if (need === "as types" && specifier.endsWith("/scripts/build/benchmark.ts")) return;
  const path = resolve(dirname(module.file), specifier);
  if (relative(join(root, workspace.folder), path).startsWith("..")) {
    return complain(module.file, `reaches out of its package to ${specifier}`);
  }
  const target = targetOf(module, specifier);
  if (!target || module.isForTests) return;
  if (target.isForTests) return complain(module.file, `takes ${relative(root, target.file)} into the product`);
  const mayComeLate = need !== "at once" && LATE_IMPORTS.some((place) => module.file.startsWith(join(root, place)));
  if (!mayComeLate) checkFolders(module.file, target.file, workspace);
}

function checkFolders(file: string, target: string, workspace: Workspace) {
  const order = orderFor(file);
  if (order === undefined || order !== orderFor(target)) {
    if (dirname(file) === dirname(target)) return;
    return complain(join(root, workspace.folder), "has no order of all its folders in scripts/folderOrder.ts");
  }
  const own = placeIn(order, file);
  const other = placeIn(order, target);
  if (!own || !other) return;
  if (own.index < other.index) complain(file, `imports ${other.name}, which comes after ${own.name}`);
  // Modules on the top level may import each other, but modules that share an entry such as "tools/*" may not.
  else if (own.index === other.index && own.name !== other.name && own.name.includes("/")) {
    complain(file, `imports ${other.name}, of which ${own.name} may know nothing`);
  }
}

/** Returns the key in `FOLDERS` that applies to a module. */
function orderFor(file: string): string | undefined {
  return Object.keys(FOLDERS).find((folder) => file.startsWith(`${join(root, folder)}/`));
}

function entriesOf(order: string): string[] {
  return FOLDERS[order]!.split("<").map((entry) => entry.trim());
}

/** Returns the position of a module in the order of its package, or `undefined` if its folder isn't listed. */
function placeIn(order: string, file: string): { name: string; index: number } | undefined {
  const entries = entriesOf(order);
  const path = relative(join(root, order), file);
  for (let name = path; name !== "."; name = dirname(name)) {
    const index = entries.includes(name) ? entries.indexOf(name) : entries.indexOf(`${dirname(name)}/*`);
    if (index >= 0) return { name, index };
  }
  return path.includes("/") ? undefined : { name: path, index: entries.length };
}

/** Reports folders that aren't listed in an order, and entries without a folder. */
function checkPlaces(workspace: Workspace, own: Module[]) {
  for (const { file } of own.filter((module) => !module.isForTests)) {
    const order = orderFor(file);
    if (order !== undefined && !placeIn(order, file)) {
      complain(dirname(file), `has no place in the order of ${order} in scripts/folderOrder.ts`);
    }
  }
  for (const order of Object.keys(FOLDERS)) {
    if (order !== workspace.folder && !order.startsWith(`${workspace.folder}/`)) continue;
    for (const entry of entriesOf(order)) {
      const path = join(root, order, entry.replace(/\/\*$/, ""));
      if (!existsSync(path)) complain(path, `doesn't exist, but has a place in scripts/folderOrder.ts`);
    }
  }
}

function checkPackageImport(
  { file, isForTests: forTests }: Module,
  specifier: string,
  need: Need,
  workspace: Workspace,
) {
  if (specifier.startsWith("node:") || builtinModules.includes(specifier)) return;
  const name = packageOf(specifier);
  const target = workspaces.get(name);
  if (target === workspace) return complain(file, `imports its own package by name`);
  if (target && target.layer >= workspace.layer)
    complain(file, `imports ${name}, which comes after it in scripts/folderOrder.ts`);
  if (need === "at once" && target && target.layer >= FIRST_ON_DEMAND && workspace.folder.startsWith("renderer/")) {
    complain(file, `imports ${name} statically, which local files never need`);
  }
  const door = target?.doors.get(specifier);
  if (door && isForTests(door) && !forTests) complain(file, `takes ${specifier} into the product`);
  const named = [name, `@types/${name}`].some((each) => workspace.dependencies.has(each));
  if (!named && !(forTests && testTools.has(name))) {
    complain(file, `imports ${name}, which its package.json doesn't name`);
  }
}

function packageOf(specifier: string): string {
  return specifier
    .split("/")
    .slice(0, specifier.startsWith("@") ? 2 : 1)
    .join("/");
}

/** Returns the imported module if it belongs to this workspace, otherwise `undefined`. */
function targetOf(module: Module, specifier: string): Module | undefined {
  const path = specifier.startsWith(".")
    ? resolve(dirname(module.file), specifier.replace(/\?.*$/, ""))
    : workspaces.get(packageOf(specifier))?.doors.get(specifier);
  const found = ["", ".ts", ".tsx", "/index.ts"].find((ending) => modules.has(`${path}${ending}`));
  return found === undefined ? undefined : modules.get(`${path}${found}`);
}

/** Finds import cycles by depth-first search. Reports each once, at the import that closes it. */
function reportCycles() {
  const finished = new Set<Module>();
  const path: Module[] = [];
  const visit = (module: Module) => {
    if (finished.has(module)) return;
    path.push(module);
    for (const { specifier, need } of module.imports) {
      // The text of a script isn't a module that is loaded.
      if (need !== "at once" || !specifier.startsWith(".") || specifier.includes("?")) continue;
      const target = targetOf(module, specifier);
      if (!target) continue;
      const start = path.indexOf(target);
      if (start < 0) visit(target);
      else {
        const cycle = [...path.slice(start), target].map((member) => relative(root, member.file));
        problems.add(`import cycle: ${cycle.join(" → ")}`);
      }
    }
    path.pop();
    finished.add(module);
  };
  for (const module of modules.values()) visit(module);
}

/** Reports pages that load more of a package at the start than allowed. */
function reportHeavyStarts() {
  for (const { page, folder, limit } of START_LIMITS) {
    const loaded = new Set<Module>([modules.get(join(root, page))!]);
    for (const module of loaded) {
      for (const found of module.imports) {
        const target = found.need === "at once" ? targetOf(module, found.specifier) : undefined;
        if (target) loaded.add(target);
      }
    }
    const files = [...loaded].flatMap(({ file }) => (file.startsWith(`${join(root, folder)}/`) ? [file] : []));
    const size = files.reduce((sum, file) => sum + statSync(file).size, 0);
    if (size > limit) complain(join(root, page), `loads ${size} bytes of ${folder} at once, which may be ${limit}`);
  }
}

/**
 * Reports exports of a package that are unused elsewhere. Exports that only tests use must be in a separate module for
 * tests; scripts count as normal users.
 */
function reportUnusedExports() {
  const uses = new Map<Module, Set<string>>();
  const note = (target: Module, names: string[] | undefined) => {
    const known = uses.get(target) ?? new Set();
    uses.set(target, known);
    for (const name of names ?? target.shown) known.add(name);
    for (const further of passedOnBy(target)) note(further, names);
  };
  // If the public module of a package isn't an index, its exports may also be used inside the package.
  const allDoors = [...workspaces.values()].flatMap(({ doors }) => [...doors.values()]);
  const doubleDoors = new Set(allDoors.filter((file) => !/\/index\.tsx?$/.test(file)));
  const opened = new Set<Module>();
  for (const module of modules.values()) {
    for (const { specifier, names } of module.imports) {
      const target = targetOf(module, specifier);
      if (!target || (module.isForTests && !target.isForTests)) continue;
      const isFromOutside = !specifier.startsWith(".");
      if (isFromOutside) opened.add(target);
      if (isFromOutside || (names && doubleDoors.has(target.file))) note(target, names);
    }
  }
  const checkShown = (module: Module, offered: Set<string>) => {
    const unused = module.shown.filter((name) => !uses.get(module)?.has(name) && !offered.delete(name));
    if (unused.length) complain(module.file, `shows what no other package uses: ${unused.join(", ")}`);
    for (const further of passedOnBy(module)) checkShown(further, offered);
  };
  for (const { folder, doors } of workspaces.values()) {
    const offered = new Set(wordsOf(OFFERED_NAMES[folder] ?? ""));
    for (const file of doors.values()) {
      const door = modules.get(file);
      if (!door) complain(file, `doesn't exist, though the package.json of ${folder} names it`);
      else if (opened.has(door)) checkShown(door, offered);
      else complain(file, "is a door that no other package uses");
    }
    if (offered.size) complain(folder, `needs no mention in scripts/offeredNames.ts for ${[...offered].join(", ")}`);
  }
}

/** Returns the modules that a module exports as a whole. */
function passedOnBy(module: Module): Module[] {
  return module.passedOn.map((specifier) => targetOf(module, specifier)).filter((target) => target !== undefined);
}

function complain(path: string, text: string) {
  problems.add(`${relative(root, path)} ${text}`);
}
