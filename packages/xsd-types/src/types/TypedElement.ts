import type { OOJSON } from "@zorvy/ooxml-transformer";
import type { ElementTypes } from "./ElementTypes.ts";

/** The members that every element can have. Those that begin with two underscores are never written. */
type Common<Type extends string> = {
  /** The name of the element's type, "w:CT_P". */
  __type?: Type;
  /** The element's local name; math runs and texts, which share a parent with their namesakes, have a qualified one. */
  __tag?: string;
  __prefix?: string;
  /** On an element that its parent's type doesn't know: the position group in which it was found. */
  __sourceChildOrder?: number;
  /**
   * What this element, with the siblings that came with it, stands for in the file: an `mc:AlternateContent` of which
   * one branch was chosen, or a wrapper that only newer programs know. It is written back as it was, with all its
   * branches, as long as they are unchanged. Whoever renames or collects relationship ids must look in here too.
   */
  __source?: OOJSON;
  /** The id by which the program knows the element again. */
  _id?: string;
};

/**
 * An element as the program works with it. Beside the common members it has one for each attribute and each single
 * child element, called by the key of its field; an attribute that no field describes goes by its name in the file.
 */
export type TypedElement = Common<string> & {
  /** The child elements that may repeat, and those that no field describes, in document order. */
  children?: TypedElement[];
  content?: unknown;
  [member: string]: unknown;
};

export type TypeName = keyof ElementTypes;

/** The element of one type, as `Typed<"w:CT_P">`; of any, when the name is only known at run time. */
export type Typed<Name extends string> = Name extends TypeName ? Common<Name> & ElementTypes[Name] : TypedElement;

/** An element whose type says nothing of its content: everything in it is as it was read. */
export type UnknownElement = Common<"CT_Unknown_Type" | "Meta_Any_Type"> & {
  children?: UnknownElement[];
  content?: string;
  [member: string]: unknown;
};

/** An element that is only a text. */
export type Text<Content> = Common<"CT_Anonymus_With_Content"> & { content?: Content };

/** What an element holds that says all by its name. */
export type Empty = Record<never, never>;
