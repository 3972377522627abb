// Prints the files of tests that have failed, by a report of vitest; none when something else has.
import { readFileSync } from "node:fs";

const text = readFileSync(process.argv[2], "utf8");
const { testResults = [] } = text ? JSON.parse(text) : {};
for (const { name, status } of testResults) if (status === "failed") console.log(name);
