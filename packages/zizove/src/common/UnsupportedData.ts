import type { TypedElement } from "@zorvy/xsd-types";
import type { StructuredTag } from "../elements/structuredTags.ts";
import type { Wrapper } from "../elements/wrappers.ts";

/**
 * The content of a node's file element that the node has no member for, by the names in the file. Names that begin with
 * "__" are added by us and record how other content was written in the file. `isValidUnsupportedData` checks the same
 * members in data from other users.
 */
export interface UnsupportedData {
  /** Of a block: the content controls around it, the outermost first. */
  __tags?: readonly StructuredTag[];
  /** Of a start marker among runs: the content control or other wrapper that starts there. */
  __opens?: Wrapper;
  /** Of an end marker among runs: the tag and id of the wrapper that ends there. */
  __closes?: string;
  /** Of a field marker: the runs that it was read from. */
  __runs?: TypedElement[];
  /** Of a field marker: the element that it was read from, if the field wasn't written as runs. */
  __element?: TypedElement;
  /** Of a node in a paragraph: the proofing marks before it. */
  __before?: readonly TypedElement[];
  /** Of a paragraph mark: its revisions as they were read. */
  __marks?: Record<string, any>;
  /** Whether a paragraph isn't in the file, but was added because text can't end with a table. */
  __isAdded?: boolean;
  /** Whether a paragraph isn't in the file, but was added around an equation or an embedded document between blocks. */
  __isAroundBlock?: boolean;
  /** Of a section: the paragraph that only contained the section break. */
  __lastParagraph?: TypedElement;
  /** Of a table: its grid as it was read. */
  __grid?: readonly number[];
  /** Of a revision: the previous properties as they are in the file. */
  __previous?: TypedElement;
  /** Of a revision: the window in which it was made. */
  __page?: string;
  [name: string]: any;
}
