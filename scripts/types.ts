/** Writes the TypeScript types of all elements that the schema tables of `packages/xsd-types` describe. */
import { writeFileSync } from "node:fs";
import { elementTypes } from "./types/elementTypes.ts";

writeFileSync("packages/xsd-types/src/ElementTypes.ts", elementTypes());
