/*
 * Writes the interface of node types by following references, starting from `ROOTS`. Each type's
 * plan from `nodePlanOf` supplies its attributes, its content and its fields, and a field's kinds
 * add further types to the same set. `fieldType` and `nodeType` choose the text for a member,
 * while names and plain values are written as in elementTypes.ts.
 */
import { type NodeField, type NodeKind, nodePlanOf, SHEET_DATA } from "../../packages/workbook/src/nodes/NodePlan.ts";
import { memberName, valueType } from "./elementTypes.ts";

const HEADER = `// biome-ignore-all format: one line for each type keeps this file small
// Written by "npm run types" from the schema tables and nodeTable.ts: change those, not this file.
import type { AssetStub, EmbeddedStub } from "@zorvy/core-contracts";
import type { Cells } from "./Cells.ts";
import type { MixedItem, PartNode as N, NodeNotes, TextNode, ValueNode } from "./PartNode.ts";
import type { StringList } from "./StringList.ts";

/** The fields of the nodes of each type. \`PartNode<"s:CT_Xf">\` is the type of a complete node. */
export interface NodeTypes {
`;

/** Types that no other node refers to. */
const ROOTS = `s:CT_Workbook s:CT_Worksheet s:CT_Stylesheet s:CT_Sst s:CT_Metadata s:CT_PivotCacheRecords sc:CT_PersonList
  rd:CT_RichValueData rd:CT_RichValueStructures rd2:CT_RichValueTypesInfo xrvr:CT_RichValueRels qix:CT_RichData
  a:CT_OfficeStyleSheet a:CT_Table a:CT_TableStyle
  p:CT_Shape p:CT_Picture p:CT_Connector p:CT_Background p:CT_SlideMasterTextStyles p:CT_HeaderFooter p:CT_SlideSize`;

/** Returns the text of `NodeTypes.ts`. */
export function nodeTypes(): string {
  // A `Set` also iterates over values that are added during the loop, and takes each value once.
  // So types that refer to each other in a circle don't keep the loop running.
  const types = new Set(ROOTS.split(/\s+/));
  const lines: string[] = [];
  // Extended during the loop.
  for (const type of types) {
    const { entry, line, fields, attributes, counted, hasText } = nodePlanOf(type);
    // "count" is left out only where the plan says `counted`; elsewhere it is an ordinary
    // attribute. The member gets its name from the plan's `attributes`, which can differ from the
    // key.
    const members = [...entry.attributes.values()]
      .filter(({ key }) => key !== "_id" && !(counted && key === "count"))
      .map((attribute) => `${memberName(attributes.get(attribute.key)!)}?: ${valueType(attribute)}`);
    if (entry.content) members.push(hasText ? "v_: string" : `v_?: ${valueType(entry.content)}`);
    for (const field of fields.values()) {
      // Lists are never optional in the written type, so readers can loop over them without a
      // check for `undefined`.
      const isThere = field.isAlways || field.shape === "list";
      members.push(`${memberName(field.name)}${isThere ? "" : "?"}: ${fieldType(field, field.name === line.texts)}`);
      // The "value" shape is written as the type of its "val" attribute, so it needs no line of
      // its own.
      for (const { type } of field.kinds) if (type.includes(":") && field.shape !== "value") types.add(type);
    }
    for (const [name, held] of Object.entries(line.held ?? {})) members.push(`${name}?: ${held}`);
    lines.push(`  "${type}": ${members.length ? `{ ${members.join("; ")} }` : "NodeNotes"};\n`);
  }
  // The loop finds types in the order of references. Sorting keeps a line's place independent of
  // the path that led to it.
  return `${HEADER}${lines.sort().join("")}}\n`;
}

function fieldType({ shape, kinds, isMixed }: NodeField, hasTexts: boolean): string {
  const first = kinds[0]!;
  if (shape === "value") return valueType(nodePlanOf(first.type).entry.attributes.get("val")!);
  if (shape === "node") return nodeType(first);
  const items = kinds.map((kind) => (isMixed ? `MixedItem<"${kind.name}", ${nodeType(kind)}>` : nodeType(kind)));
  if (hasTexts) return "StringList";
  return items.length > 1 ? `readonly (${items.join(" | ")})[]` : `readonly ${items[0]}[]`;
}

function nodeType({ type }: NodeKind): string {
  if (type === SHEET_DATA) return "Cells";
  if (type.includes(":")) return `N<"${type}">`;
  // Names without a colon get no line in `NodeTypes`, so their type is written in place. `hasText`
  // takes precedence over `content`.
  const { entry, hasText } = nodePlanOf(type);
  return hasText ? "TextNode" : entry.content ? `ValueNode<${valueType(entry.content)}>` : "NodeNotes";
}
