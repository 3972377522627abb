/** The format of a value in the file, which determines its typed value (see `valueKinds`). */
export type ValueKind =
  | "string"
  | "rawString"
  | "number"
  | "boolean"
  | "trueFalse"
  | "twipPx"
  | "pctPx"
  | "hpsPt"
  | "eightPoint"
  | "coordPx"
  | "fracPr"
  | "fracPrth"
  | "jc";

/** The allowed kinds of a value. A list contains several such values, separated by spaces. */
export interface ValueType {
  readonly kinds: readonly ValueKind[];
  readonly list: boolean;
}

/** The text of an element. */
export interface ContentField extends ValueType {
  readonly required: boolean;
}

export interface AttributeField extends ValueType {
  /** The member of the typed element that contains the attribute. */
  readonly key: string;
  readonly name: string;
  /** Empty for an attribute without a prefix. */
  readonly prefix: string;
  readonly required: boolean;
}

export interface ElementField {
  /** The member of the typed element that contains a single element. Repeatable ones are in `children`. */
  readonly key: string;
  readonly name: string;
  readonly prefix: string;
  readonly required: boolean;
  /** The position group: equal for the alternatives of a choice, increasing within a sequence. */
  readonly order: number;
  readonly repeatable: boolean;
  /** The name of the child's type, which `get` accepts. */
  readonly target: string;
}

/** The attributes and child elements that an element of one type can have. Immutable. */
export interface TypeConfig<Name extends string = string> {
  /** The type's name with the prefix of its namespace, such as "w:CT_P". Typed elements have the same member. */
  readonly __type: Name;
  /** The prefix of the elements of this type; empty if any element can have it. */
  readonly __prefix: string;
  readonly attributes: ReadonlyMap<string, AttributeField>;
  /** Child elements that occur at most once, each a member of the typed element. */
  readonly properties: ReadonlyMap<string, ElementField>;
  /** Child elements that may repeat, all in the array `children` of the typed element. */
  readonly children: ReadonlyMap<string, ElementField>;
  readonly content?: ContentField;
}

/**
 * Key, name and prefix of the wildcard field, which contains all elements without a field. No element can have this
 * name.
 */
export const AnyKey = "?";

/** The type of elements that only a wildcard accepts. Their content is kept as it was read. */
export const Meta_Any_Type = emptyEntry("Meta_Any_Type");

/** The type of elements that no field accepts. Their content is kept as it was read. */
export const CT_Unknown_Type = emptyEntry("CT_Unknown_Type");

function emptyEntry<Name extends string>(type: Name): TypeConfig<Name> {
  return { __type: type, __prefix: "", attributes: new Map(), properties: new Map(), children: new Map() };
}
