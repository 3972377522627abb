/*
 * Fails when a written type file differs from what its generator returns now.
 */
import { readFileSync } from "node:fs";
import { expect, it } from "vitest";
import { elementTypes } from "./elementTypes.ts";
import { nodeTypes } from "./nodeTypes.ts";

it.each([
  ["packages/xsd-types/src/types/ElementTypes.ts", elementTypes],
  ["packages/workbook/src/model/NodeTypes.ts", nodeTypes],
])("%s matches the schema tables", (path, write) => {
  // Comparing to a boolean keeps a failure to this short message, without a diff of long files.
  expect(readFileSync(path, "utf8") === write(), 'run "npm run types" after a change of the tables').toBe(true);
});
