/**
 * Fails if user-visible text is hard-coded in the main process, or if a text lacks one of the languages. Such texts
 * must be in `createMessages`, next to the code that shows them.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join, relative } from "node:path";
import { allowedLocales } from "@zorvy/i18n";
import { type Node, parseSync, Visitor } from "oxc-parser";

const root = process.cwd();
const FOLDERS = ["packages/desktop", "packages/desktop-shell", "packages/files", "packages/updater", "src"];
/** Files whose texts only developers see. */
const EXCEPT = /\/node_modules\/|\/testing\/|\.(test|bench)\.ts$|\/desktop\/src\/(DevtoolsManager|openMetrics)\//;
/** The properties with the texts of a dialog. */
const SHOWN = ["title", "message", "description", "detail", "text", "buttons"];

const problems = FOLDERS.flatMap((folder) => [...sourceFiles(join(root, folder))].flatMap(checkFile));
if (problems.length) {
  console.error(`${problems.join("\n")}\n\n${problems.length} texts outside of the catalogues, or missing there`);
  process.exit(1);
}

function* sourceFiles(folder: string): Generator<string> {
  for (const entry of readdirSync(folder, { recursive: true, withFileTypes: true })) {
    const path = join(entry.parentPath, entry.name);
    if (entry.isFile() && path.endsWith(".ts") && !EXCEPT.test(path)) yield path;
  }
}

function checkFile(path: string): string[] {
  const source = readFileSync(path, "utf8");
  // Keeps one fault per node, and a later one replaces an earlier one. A Russian title is found
  // both as a property and as a literal, but is reported once.
  const found = new Map<Node, string>();
  const catalogues: Node[] = [];
  const complain = (node: Node, fault: string) => {
    // Drops faults inside the catalogues found so far, because texts belong there.
    if (catalogues.every(({ start, end }) => node.start < start || node.end > end)) found.set(node, fault);
  };
  new Visitor({
    CallExpression(node) {
      if (node.callee.type !== "Identifier" || node.callee.name !== "createMessages") return;
      // Must run before the catalogue is added below, or `complain` would drop these faults as
      // lying inside it. The visitor enters a call before its arguments, so the texts in the
      // catalogue are already exempt when it reaches them.
      for (const [message, missing] of incompleteMessages(node.arguments[0])) {
        complain(message, `has no text in ${missing.join(", ")}`);
      }
      catalogues.push(node);
    },
    ObjectExpression({ properties }) {
      const named = properties.flatMap((property) => (property.type === "Property" ? [property] : []));
      // The `name` of a file filter is visible, unlike that of other objects.
      const isFilter = named.some(({ key }) => nameOf(key) === "extensions");
      for (const { key, value } of named) {
        // A `name` counts only next to `extensions`: `{ name: "Images", extensions: ["png"] }` is
        // reported, `{ name: "Images" }` isn't.
        if (!SHOWN.includes(nameOf(key)) && !(isFilter && nameOf(key) === "name")) continue;
        // Texts without a letter, such as "…" or "42", need no translation. The fault belongs to
        // the whole value, so for `done ? "Yes" : "No"` only the last text, “No”, is named.
        for (const text of textsOf(value)) if (/\p{L}/u.test(text)) complain(value, `writes “${text}” into the code`);
      }
    },
    // Russian text is reported wherever it is, not just in the properties of `SHOWN`.
    Literal(node) {
      if (typeof node.value === "string" && isRussian(node.value))
        complain(node, `writes “${node.value}” into the code`);
    },
    TemplateElement(node) {
      if (isRussian(node.value.raw)) complain(node, `writes “${node.value.raw}” into the code`);
    },
  }).visit(parseSync(path, source).program);
  return [...found].map(([node, fault]) => {
    const line = source.slice(0, node.start).split("\n").length;
    return `${relative(root, path)}:${line} ${fault}`;
  });
}

function* incompleteMessages(catalogue: Node | undefined): Generator<[message: Node, missing: string[]]> {
  // Only an object written directly in the call can be examined, so a catalogue passed as a
  // variable yields nothing.
  if (catalogue?.type !== "ObjectExpression") return;
  for (const message of catalogue.properties) {
    if (message.type !== "Property" || message.value.type !== "ObjectExpression") continue;
    // A language counts only if its value contains some text that `textsOf` can read, so `en: ""`
    // is as incomplete as no `en` at all.
    const texts = message.value.properties.flatMap((text) =>
      text.type === "Property" && textsOf(text.value).some(Boolean) ? [nameOf(text.key)] : [],
    );
    const missing = allowedLocales.filter((locale) => !texts.includes(locale));
    if (missing.length) yield [message, missing];
  }
}

function nameOf(key: Node): string {
  if (key.type === "Identifier") return key.name;
  return key.type === "Literal" ? String(key.value) : "";
}

/** Returns the possible texts of an expression. */
function textsOf(value: Node): string[] {
  switch (value.type) {
    case "Literal":
      return typeof value.value === "string" ? [value.value] : [];
    case "TemplateLiteral":
      // Takes only the fixed parts: `Saved ${count} files` gives "Saved " and " files". `cooked`
      // is null if a tagged template has an invalid escape.
      return value.quasis.map(({ value: { cooked, raw } }) => cooked ?? raw);
    case "ConditionalExpression":
      return [value.consequent, value.alternate].flatMap(textsOf);
    case "LogicalExpression":
    case "BinaryExpression":
      // Finds the fallback in `title ?? "Untitled"` and the fixed part in `"Open " + name`; a
      // variable adds nothing.
      return [value.left, value.right].flatMap(textsOf);
    case "ArrayExpression":
      // Holes in an array, as in `[, "OK"]`, are null.
      return value.elements.flatMap((element) => (element ? textsOf(element) : []));
    default:
      return [];
  }
}

function isRussian(text: string): boolean {
  return /\p{Script=Cyrillic}/u.test(text);
}
