import {
  AnyKey,
  type AttributeField,
  CT_Unknown_Type,
  type ElementField,
  type TypeConfig,
} from "../types/TypeConfig.ts";
import type { TypedElement } from "../types/TypedElement.ts";
import { get } from "../types/table.ts";

/** A child element of a type, with access to its own plan. */
export class ElementPlace {
  /** The element's qualified name. */
  readonly tag: string;
  private found: ElementPlan | undefined;

  constructor(readonly field: ElementField) {
    this.tag = `${field.prefix}:${field.name}`;
  }

  get plan(): ElementPlan {
    return (this.found ??= planOf(get(this.field.target)));
  }
}

/** The attribute with the program's id of an element. All elements can have it. */
const ID: AttributeField = { key: "_id", name: "_id", prefix: "qix", required: false, kinds: ["string"], list: false };

/**
 * Names of sides that are replaced when elements are read, so that the program only handles one of two equivalent
 * names.
 */
const LOGICAL = { left: "start", right: "end" };
const PHYSICAL = { start: "left", end: "right" };
const READ_AS: Record<string, Record<string, string>> = {
  "w:CT_Ind": LOGICAL,
  "w:CT_TblCellMar": LOGICAL,
  "w:CT_TcMar": LOGICAL,
  "w:CT_TblBorders": PHYSICAL,
  "w:CT_TcBorders": PHYSICAL,
};
/** Names of sides that are replaced when elements are written, because older programs only support these. */
const WRITTEN_AS: Record<string, Record<string, string>> = {
  "w:CT_Ind": PHYSICAL,
  "w:CT_TblCellMar": PHYSICAL,
  "w:CT_TcMar": PHYSICAL,
};

/** A type's fields arranged for fast conversion: by their names in the file, and by their members. */
export class ElementPlan {
  readonly type: string;
  readonly prefix: string;
  /** By the name in the file. Fields of the type's own namespace can also be found without a prefix. */
  readonly attributes = new Map<string, AttributeField>();
  /** By the member's key. */
  readonly attributeNames = new Map<string, { name: string; field: AttributeField }>();
  /** By qualified tag. */
  readonly elements = new Map<string, ElementPlace>();
  /** Elements that occur at most once, by the member's key. */
  readonly members = new Map<string, ElementPlace>();
  /** By local name, for elements without a prefix. */
  readonly localElements = new Map<string, ElementPlace>();
  readonly wildcard: ElementPlace | undefined;
  /** Names in the file that are ignored if the element also has the equivalent name, which is the value here. */
  readonly overruled: ReadonlyMap<string, string> | undefined;
  readonly hasChildren: boolean;
  /** An on/off element without a value is on. */
  readonly isToggle: boolean;
  /**
   * Math runs and texts keep the prefix in their tag, because their parents may also contain ordinary runs and texts.
   */
  readonly hasQualifiedTag: boolean;
  /**
   * If a document has several bodies, their contents are joined. Of other repeated single elements, only the last one
   * counts.
   */
  readonly continues: boolean;

  constructor(readonly entry: TypeConfig) {
    const { __type: type, __prefix: prefix, attributes, properties, children } = entry;
    this.type = type;
    this.prefix = prefix;
    this.isToggle = type === "w:CT_OnOff" || type === "m:CT_OnOff";
    this.hasQualifiedTag = type === "m:CT_R" || type === "m:CT_Text";
    this.continues = type === "w:CT_Body";
    this.hasChildren = children.size > 0;
    const readAs = READ_AS[type] ?? {};
    const writtenAs = WRITTEN_AS[type] ?? {};
    if (READ_AS[type]) {
      const qualified = (name: string) => `${prefix}:${name}`;
      this.overruled = new Map(Object.entries(readAs).map(([name, member]) => [qualified(member), qualified(name)]));
    }

    for (const [key, field] of [[ID.key, ID] as const, ...attributes]) {
      const name = qualifiedName(field);
      const read = attributes.get(readAs[key]!) ?? field;
      this.attributes.set(name, read);
      if (field.prefix === prefix && !this.attributes.has(field.name)) this.attributes.set(field.name, read);
      this.attributeNames.set(key, { name: qualifiedName(attributes.get(writtenAs[key]!) ?? field), field });
    }
    const places = new Map([...properties].map(([key, field]) => [key, new ElementPlace(field)]));
    for (const [key, place] of places) {
      this.members.set(key, places.get(writtenAs[key]!) ?? place);
      if (key !== AnyKey) this.addElement(places.get(readAs[key]!) ?? place, place.field);
    }
    for (const [key, field] of children) {
      if (key !== AnyKey) this.addElement(new ElementPlace(field), field);
    }
    const any = children.get(AnyKey) ?? properties.get(AnyKey);
    this.wildcard = any && new ElementPlace(any);
  }

  private addElement(place: ElementPlace, { prefix, name, key }: ElementField) {
    this.elements.set(`${prefix}:${name}`, place);
    if (key === name || !this.localElements.has(name)) this.localElements.set(name, place);
  }

  /**
   * Returns the member for an attribute without a field: its name in the file, with a leading ":" if another member has
   * this name.
   */
  memberOf(name: string): string {
    const isTaken = name === "children" || name === "content" || name.startsWith("__") || name.startsWith(":");
    return isTaken || this.attributeNames.has(name) || this.members.has(name) ? `:${name}` : name;
  }

  /**
   * Returns the field of a typed child element: by its tag, or by its type if only one repeatable element has this
   * type.
   */
  placeOf({ __tag: tag, __prefix: prefix, __type: type }: TypedElement): ElementPlace | undefined {
    if (tag !== undefined) {
      const place = this.localElements.get(tag);
      if (place && (!prefix || prefix === place.field.prefix)) return place;
      const namesake = this.elements.get(tag.includes(":") ? tag : `${prefix}:${tag}`);
      if (namesake) return namesake;
    }
    return type?.includes(":") ? this.placeOfType(type) : undefined;
  }

  private placeOfType(type: string): ElementPlace | undefined {
    const places = [...this.elements.values()].filter(
      ({ field }) => field.repeatable && get(field.target).__type === type,
    );
    return places.length === 1 ? places[0] : undefined;
  }
}

/**
 * Returns the position of alternatives that were not resolved on reading: that of the first known element in any of
 * them.
 */
export function getAlternateContentOrderIfMatchByTag(
  { __tag: tag, children: branches = [] }: TypedElement,
  plan: ElementPlan,
): number | undefined {
  if (tag !== "AlternateContent") return undefined;
  const places = branches.map(({ children: [first] = [] }) => first && plan.placeOf(first));
  return places.find((place) => place !== undefined)?.field.order;
}

function qualifiedName({ prefix, name }: AttributeField): string {
  return prefix ? `${prefix}:${name}` : name;
}

/** The reverse of `memberOf`. */
export function nameOf(member: string): string {
  return member.startsWith(":") ? member.slice(1) : member;
}

const plans = new Map<TypeConfig, ElementPlan>();

export function planOf(entry: TypeConfig): ElementPlan {
  let plan = plans.get(entry);
  if (!plan) plans.set(entry, (plan = new ElementPlan(entry)));
  return plan;
}

export const unknownPlan = planOf(CT_Unknown_Type);
