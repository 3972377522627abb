/** Runs a check over a folder of real documents, by its name: npm run corpus -- packages FROM TO */
import { basename } from "node:path";

const checks = import.meta.glob<{ default: (words: string[]) => Promise<void> }>("./corpus/*.ts");
const names = Object.keys(checks).map((path) => basename(path, ".ts"));
const [name = "", ...words] = process.argv.slice(2);
const load = checks[`./corpus/${name}.ts`];
if (load) await (await load()).default(words);
else {
  console.error(`usage: npm run corpus -- ${names.join("|")} FOLDER ...`);
  process.exitCode = 2;
}
// An application that a check has started would run on.
process.exit();
