import type { OOJSON } from "./OOJSON.ts";

/**
 * An element as the program works with it. Beside the members below it has one for each attribute and each single child
 * element, called by the key of its field; an attribute that no field describes goes by its qualified name. Members that
 * begin with two underscores are never written.
 */
export interface TypedElement {
  /** The name of the element's type, "w:CT_P". */
  __type?: string;
  /** The element's local name; math runs and texts, which share a parent with their namesakes, have a qualified one. */
  __tag?: string;
  __prefix?: string;
  /** On an element that its parent's type doesn't know: the position group in which it was found. */
  __sourceChildOrder?: number;
  /**
   * What this element, with the siblings that came with it, stands for in the file: an `mc:AlternateContent` of which one
   * branch was chosen, or a wrapper that only newer programs know. It is written back as it was, with all its branches,
   * as long as they are unchanged. Whoever renames or collects relationship ids must look in here too.
   */
  __source?: OOJSON;
  /** The child elements that may repeat, and those that no field describes, in document order. */
  children?: TypedElement[];
  content?: unknown;
  [member: string]: unknown;
}
