/** Runs a check with a folder of real documents, by its name: npm run corpus -- packages FROM TO */
import { basename } from "node:path";

const checks = import.meta.glob<{ default: (words: string[]) => Promise<void> }>("./corpus/*.ts");
const sources = import.meta.glob<string>("./corpus/*.ts", { query: "?raw", import: "default" });

const [name = "", ...words] = process.argv.slice(2);
const load = checks[`./corpus/${name}.ts`];
if (load) await (await load()).default(words);
else {
  for (const [path, read] of Object.entries(sources)) {
    console.log(`${basename(path, ".ts")}\n${descriptionIn(await read())}\n`);
  }
  process.exitCode = name ? 2 : 0;
}
// Also ends applications that a check has started.
process.exit();

/** Returns the comment above the check's main function. */
function descriptionIn(source: string): string {
  const comment = source.slice(0, source.indexOf("\nexport default")).split("/**").at(-1)!;
  return comment
    .replace("*/", "")
    .trim()
    .replace(/^[ *]*/gm, "    ");
}
