import type { OOJSON } from "@zorvy/ooxml-transformer";
import type { ElementTypes } from "./ElementTypes.ts";

/** The members that every element can have. Those with two leading underscores are never written. */
type Common<Type extends string> = {
  /** The name of the element's type, such as "w:CT_P". */
  __type?: Type;
  /**
   * The element's local name. Math runs and texts have a qualified one, because ordinary runs and texts can have the
   * same parent.
   */
  __tag?: string;
  __prefix?: string;
  /** The position group in which an element was found that isn't in its parent's type. */
  __sourceChildOrder?: number;
  /**
   * The original wrapper of this element and the siblings that were read with it: an `mc:AlternateContent` of which one
   * branch was chosen, or an unknown wrapper whose content was processed. It is written back with all its branches if
   * the elements are unchanged. Code that renames or collects relationship ids must also process it.
   */
  __source?: OOJSON;
  /** The raw element, if it was made already. It stands for all that the typed one would say. */
  __raw?: OOJSON;
  /** The text in `__raw`, which can't be read from there once it is encoded. */
  __text?: string;
  /** The program's id of the element. */
  _id?: string;
};

/**
 * A typed element. It has a member for each attribute and each single child element, named by the key of its field. An
 * attribute without a field has its name in the file.
 */
export type TypedElement = Common<string> & {
  /** The repeatable child elements and those without a field, in document order. */
  children?: TypedElement[];
  content?: unknown;
  [member: string]: unknown;
};

export type TypeName = keyof ElementTypes;

/**
 * The typed element for a type name, such as `Typed<"w:CT_P">`. `TypedElement` if the name is only known at run time.
 */
export type Typed<Name extends string> = Name extends TypeName ? Common<Name> & ElementTypes[Name] : TypedElement;

/** An element without declared content. Everything in it is kept as it was read. */
export type UnknownElement = Common<"CT_Unknown_Type" | "Meta_Any_Type"> & {
  children?: UnknownElement[];
  content?: string;
  [member: string]: unknown;
};

/** An element that only contains text. */
export type Text<Content> = Common<"CT_Anonymus_With_Content"> & { content?: Content };

/** The content of an element whose name is its only information. */
export type Empty = Record<never, never>;
