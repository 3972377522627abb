/** Generates the TypeScript types of all elements in the schema tables, and of the nodes of a workbook. */
import { writeFileSync } from "node:fs";
import { elementTypes } from "./types/elementTypes.ts";
import { nodeTypes } from "./types/nodeTypes.ts";

writeFileSync("packages/xsd-types/src/types/ElementTypes.ts", elementTypes());
writeFileSync("packages/workbook/src/model/NodeTypes.ts", nodeTypes());
