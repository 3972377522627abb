import { AnyKey, type ElementField, entryOf, type TypeConfig, type TypeName } from "@zorvy/xsd-types";
import "@zorvy/xsd-types/spreadsheet";
import { type NodeLine, nodeTable } from "./nodeTable.ts";
import { commonFieldValidators, fieldValidatorsByType, valueType } from "./plainValues.ts";

/** A node as seen by functions that support all types. */
export type AnyNode = Record<string, any>;

/** A field that contains elements: one node, an array of nodes, or the `val` of an element. */
export interface NodeField {
  readonly name: string;
  readonly shape: "node" | "list" | "value";
  /** The kinds of nodes that it can contain. Only an array with mixed items has several. */
  readonly kinds: NodeKind[];
  readonly isMixed: boolean;
  readonly isAlways: boolean;
}

export interface NodeKind {
  /** The `t_` of nodes of this kind: "xf", "xdr_oneCellAnchor". */
  readonly name: string;
  readonly type: string;
  /** `undefined` for the root of another part. */
  readonly element?: ElementField;
}

/** The field and the kind of node for a child element. */
export interface ChildSlot {
  readonly field: NodeField;
  readonly kind: NodeKind & { readonly element: ElementField };
}

/** The fields of a node type, derived from its schema and its entry in `nodeTable`. */
export class NodePlan {
  /** In the order in which they are written, unless a node has another one in `order_`. */
  readonly fields = new Map<string, NodeField>();
  /** By qualified tag. */
  readonly slots = new Map<string, ChildSlot>();
  /** The field of each attribute, by its name in the typed element. */
  readonly attributes = new Map([["_id", "_id"]]);
  /** Validators for the fields that don't contain nodes. */
  readonly plain = new Map(Object.entries(commonFieldValidators));
  /** The array whose length is written as `count`. */
  readonly counted: string | undefined;
  /** Whether an element of this type is invalid without children. */
  readonly needsItems: boolean;
  /** Whether a missing text is represented as "". */
  readonly hasText: boolean;

  constructor(
    readonly entry: TypeConfig,
    readonly line: NodeLine,
  ) {
    const elements = [...entry.properties.values(), ...entry.children.values()].filter(({ key }) => key !== AnyKey);
    for (const element of elements.sort((a, b) => a.order - b.order)) this.#addElement(element);
    for (const [key, attribute] of entry.attributes) {
      const isOfChild = elements.some(({ name }) => name === key);
      const field = isOfChild ? key : (line.names?.[key] ?? key);
      this.attributes.set(key, field);
      this.plain.set(field, valueType(attribute));
    }
    for (const [name, held] of Object.entries(line.held ?? {})) this.plain.set(name, fieldValidatorsByType[held]!);
    for (const [name, held] of Object.entries(line.parts ?? {})) {
      const type = held.replace("[]", "");
      this.#fieldCalled(name, type === held ? "node" : "list").kinds.push({ name, type });
    }
    const lists = [...this.fields.values()].filter(({ shape }) => shape === "list");
    const list = lists.length === 1 ? lists[0] : undefined;
    this.counted = entry.attributes.has("count") && !line.keepsCount ? list?.name : undefined;
    this.needsItems = !!list?.kinds[0]?.element?.required;
    this.hasText = entry.content?.kinds.join() === "string" && !entry.content.list;
    if (entry.content) {
      this.attributes.set("xml:space", "xml:space");
      this.plain.set("xml:space", commonFieldValidators.v_!);
      // Text of an invalid type is kept as it was read.
      const isContent = valueType(entry.content);
      this.plain.set("v_", (value) => typeof value === "string" || isContent(value));
    }
  }

  #addElement(element: ElementField): void {
    const { line } = this;
    const { key, name, prefix, repeatable, target } = element;
    const isValue = !!line.values && name in line.values;
    const isList =
      repeatable && !isValue && !wordListIncludes(name, line.single) && !wordListIncludes(name, line.joined);
    const mixed = isList ? line.mixed : undefined;
    const usual = this.entry.attributes.has(key) ? `${prefix}:${name}` : key;
    const field = this.#fieldCalled(mixed ?? line.names?.[name] ?? usual, isValue ? "value" : isList ? "list" : "node");
    const kind = { name: prefix === "s" || prefix === "x14" ? name : `${prefix}_${name}`, type: target, element };
    field.kinds.push(kind);
    this.slots.set(`${prefix}:${name}`, { field, kind });
  }

  #fieldCalled(name: string, shape: NodeField["shape"]): NodeField {
    const { mixed, always } = this.line;
    const field = this.fields.get(name) ?? {
      name,
      shape,
      kinds: [],
      isMixed: name === mixed,
      isAlways: wordListIncludes(name, always),
    };
    this.fields.set(name, field);
    return field;
  }
}

const plans = new Map<string, NodePlan>();

export function nodePlanOf(type: string): NodePlan {
  let plan = plans.get(type);
  if (!plan) plans.set(type, (plan = new NodePlan(entryOf(type), nodeTable[type as TypeName] ?? {})));
  return plan;
}

/** Returns the kind of a node in a field, or `undefined` for an item with a missing or unsupported kind. */
export function nodeKindOf({ kinds, isMixed }: NodeField, node: AnyNode): NodeKind | undefined {
  return isMixed ? kinds.find(({ name }) => name === node.t_) : kinds[0];
}

export function wordListIncludes(name: string, names = ""): boolean {
  return names.split(/\s+/).includes(name);
}

/** The type that is replaced with a cell store. */
export const SHEET_DATA = "s:CT_SheetData";
