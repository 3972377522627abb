/** How a value stands in the file, and with that how it is typed (see `valueKinds`). */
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

/** The kinds a value may be of; a list holds several such values between blanks. */
export interface ValueType {
  readonly kinds: readonly ValueKind[];
  readonly list: boolean;
}

/** The text of an element. */
export interface ContentField extends ValueType {
  readonly required: boolean;
}

export interface AttributeField extends ValueType {
  /** The member of the typed element that holds the attribute. */
  readonly key: string;
  readonly name: string;
  /** Empty for an attribute without a prefix. */
  readonly prefix: string;
  readonly required: boolean;
}

export interface ElementField {
  /** The member of the typed element that holds a single element; repeatable ones lie in `children`. */
  readonly key: string;
  readonly name: string;
  readonly prefix: string;
  readonly required: boolean;
  /** The position group: equal for the alternatives of a choice, rising along a sequence. */
  readonly order: number;
  readonly repeatable: boolean;
  /** Name of the child's type; `get` gives its entry. */
  readonly target: string;
}

/** What an element of one type may carry. Entries never change once they are compiled. */
export interface TypeConfig<Name extends string = string> {
  /** The type's name with the prefix of its namespace, "w:CT_P"; typed elements carry it. */
  readonly __type: Name;
  /** The prefix of the elements of this type; empty where any element can be of it. */
  readonly __prefix: string;
  readonly attributes: ReadonlyMap<string, AttributeField>;
  /** Child elements that occur at most once, each a member of the typed element. */
  readonly properties: ReadonlyMap<string, ElementField>;
  /** Child elements that may repeat, all in the list `children` of the typed element. */
  readonly children: ReadonlyMap<string, ElementField>;
  readonly content?: ContentField;
}

/** Key, name and prefix of the field that takes every element no other field takes. No element can be called so. */
export const AnyKey = "?";

/** The type of elements that only a wildcard takes: everything in them stays as it was read. */
export const Meta_Any_Type = emptyEntry("Meta_Any_Type");

/** The type of elements that no field takes, read and written the same way. */
export const CT_Unknown_Type = emptyEntry("CT_Unknown_Type");

function emptyEntry<Name extends string>(type: Name): TypeConfig<Name> {
  return { __type: type, __prefix: "", attributes: new Map(), properties: new Map(), children: new Map() };
}
