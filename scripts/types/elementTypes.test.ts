/*
 * Compares the stored types with newly generated ones as whole texts. Expecting a boolean keeps a
 * failure to the short message instead of a long difference.
 */
import { readFileSync } from "node:fs";
import { expect, it } from "vitest";
import { elementTypes } from "./elementTypes.ts";

it("finds the element types as the schema tables describe them", () => {
  const written = readFileSync("packages/xsd-types/src/ElementTypes.ts", "utf8");
  expect(written === elementTypes(), 'run "npm run types" after a change of the schema tables').toBe(true);
});
