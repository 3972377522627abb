import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { namespaceByPrefix } from "@zorvy/ooxml-transformer";
import { expect, it } from "vitest";
import { typeNames } from "./types/declarations.ts";
import { get } from "./types/table.ts";
import "./spreadsheet.ts";
import "./text.ts";

/**
 * A folder with the public schemas of the file formats, which aren't part of the project. To compare the tables with
 * them: `SCHEMAS=folder npx vitest run packages/xsd-types/src/schemas.alone.test.ts`
 */
const folder = process.env.SCHEMAS;

interface SchemaNode {
  kind: string;
  attributes: Record<string, string>;
  children: SchemaNode[];
  schema: Schema;
}

interface Schema {
  namespace: string;
  attributesAreQualified: boolean;
  prefixes: Record<string, string>;
  /** The declarations of the file, by kind and name. */
  declared: Map<string, SchemaNode>;
}

const TAG = /<!--.*?-->|<(\/?)(?:[\w-]+:)?([\w-]+)([^<>]*?)(\/?)>/gs;
const ATTRIBUTE = /([\w:-]+)\s*=\s*["']([^"']*)/g;

function readSchema(text: string): Schema {
  const schema: Schema = { namespace: "", attributesAreQualified: false, prefixes: {}, declared: new Map() };
  const open: SchemaNode[] = [{ kind: "", attributes: {}, children: [], schema }];
  for (const [, isEnd, kind, written, isEmpty] of text.matchAll(TAG)) {
    if (isEnd) open.pop();
    if (isEnd || !kind) continue;
    const attributes = Object.fromEntries([...written!.matchAll(ATTRIBUTE)].map(([, name, value]) => [name, value!]));
    const node: SchemaNode = { kind, attributes, children: [], schema };
    for (const name in attributes) {
      if (name.startsWith("xmlns")) schema.prefixes[name.slice("xmlns:".length)] = attributes[name]!;
    }
    const parent = open.at(-1)!;
    parent.children.push(node);
    if (kind === "schema") {
      schema.namespace = attributes.targetNamespace ?? "";
      schema.attributesAreQualified = attributes.attributeFormDefault === "qualified";
    } else if (parent.kind === "schema") schema.declared.set(`${kind} ${attributes.name}`, node);
    if (!isEmpty) open.push(node);
  }
  return schema;
}

const schemas = folder
  ? readdirSync(folder, { recursive: true, encoding: "utf8" })
      .filter((file) => file.endsWith(".xsd"))
      .sort((left, right) => Number(right.startsWith("iso")) - Number(left.startsWith("iso")))
      .map((file) => readSchema(readFileSync(join(folder, file), "utf8")))
  : [];

function declared(namespace: string | undefined, kind: string, name: string): SchemaNode | undefined {
  const found = schemas.find((schema) => schema.namespace === namespace && schema.declared.has(`${kind} ${name}`));
  return found?.declared.get(`${kind} ${name}`);
}

/** Returns the declaration that a name in a schema refers to. */
function resolve(kind: string, reference: string, { prefixes, namespace }: Schema): SchemaNode | undefined {
  const [name, prefix = ""] = reference.split(":").reverse();
  return declared(prefixes[prefix] ?? namespace, kind, name!);
}

/** Returns the name of an element or attribute with its fixed prefix. */
function nameOf({ attributes: { ref, name }, schema }: SchemaNode): string {
  const [local, prefix] = (ref ?? name!).split(":").reverse();
  const namespace = prefix ? (schema.prefixes[prefix] ?? prefix) : schema.namespace;
  const [fixed = namespace] = [...namespaceByPrefix].find(([, known]) => known === namespace) ?? [];
  return `${fixed}:${local}`;
}

/** Returns the elements of a type as "position name", with a "*" if they may repeat, and its attributes as "@ name". */
function expected(type: SchemaNode): string[] {
  const found = new Set<string>();

  /**
   * Adds the fields of a node and returns the next position. All fields inside a repeated node have the same position.
   */
  const add = (node: SchemaNode, position: number, repeats: boolean): number => {
    const { kind, attributes, children, schema } = node;
    const isRepeated = repeats || !["0", "1"].includes(attributes.maxOccurs ?? "1");
    const addAll = (nodes: SchemaNode[]) => nodes.reduce((next, child) => add(child, next, isRepeated), position);
    switch (kind) {
      case "element":
      case "any": {
        const name = kind === "any" ? "?" : nameOf(node);
        const isKnown = [...found].some((line) => line.endsWith(` ${name}`));
        if (!isKnown) found.add(`${position}${isRepeated ? "*" : ""} ${name}`);
        return repeats ? position : position + 1;
      }
      case "choice":
      case "all": {
        const ends = children.map((child) => add(child, position, isRepeated));
        return repeats ? position : Math.max(position + 1, ...ends);
      }
      case "group":
      case "sequence": {
        const end = addAll(attributes.ref ? resolve(kind, attributes.ref, schema)!.children : children);
        return isRepeated && !repeats ? position + 1 : end;
      }
      case "extension": {
        const base = resolve("complexType", attributes.base!, schema);
        return children.reduce(
          (next, child) => add(child, next, repeats),
          base ? add(base, position, repeats) : position,
        );
      }
      case "attribute": {
        const isQualified = attributes.ref || attributes.form === "qualified" || schema.attributesAreQualified;
        if (attributes.use !== "prohibited") found.add(`@ ${isQualified ? nameOf(node) : attributes.name}`);
        return position;
      }
      case "attributeGroup":
        return addAll(attributes.ref ? resolve(kind, attributes.ref, schema)!.children : children);
      default:
        return addAll(children);
    }
  };
  add(type, 0, false);
  return [...found];
}

function compiled(type: string): string[] {
  const { attributes, properties, children } = get(type);
  return [
    ...[...properties.values(), ...children.values()].map(
      ({ order, repeatable, prefix, name }) =>
        `${order}${repeatable ? "*" : ""} ${name === "?" ? name : `${prefix}:${name}`}`,
    ),
    ...[...attributes.values()].map(({ prefix, name }) => `@ ${prefix ? `${prefix}:` : ""}${name}`),
  ];
}

it.skipIf(!folder)("matches the public schemas", () => {
  let count = 0;
  const differing = typeNames().filter((type) => {
    const [prefix, name] = type.split(":") as [string, string];
    const node = declared(namespaceByPrefix.get(prefix), "complexType", name);
    if (!node) return false;
    count++;
    const [ours, theirs] = [compiled(type), expected(node)];
    // Fields of other namespaces are extensions that aren't in the schema.
    const isExtension = (field: string) => !field.includes(` ${prefix}:`) && field.includes(":");
    return (
      theirs.some((field) => !ours.includes(field)) ||
      ours.some((field) => !theirs.includes(field) && !isExtension(field))
    );
  });
  expect(count).toBeGreaterThan(1500);
  // The known differences: the change record of a run is part of its formatting, and the markers of a table are among
  // its rows. The contact of a person was dropped from the format before any program used it. Real files have the
  // markers of a control in another namespace. Of a control's properties, only those with cell references are declared.
  expect(differing.sort()).toEqual([
    "s:CT_ObjectAnchor",
    "w15:CT_Person",
    "w:CT_RPr",
    "w:CT_Tbl",
    "x14:CT_FormControlPr",
  ]);
});
