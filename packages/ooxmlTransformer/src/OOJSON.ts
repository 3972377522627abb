/**
 * An element of an XML part as plain data, which can be sent between processes.
 *
 * Names have the fixed prefix of their namespace (see `namespaceByPrefix`), whatever prefix the file uses. All keys
 * except `t_`, `v_` and `c_` are attributes. Keys with two leading underscores are internal notes and are never
 * written.
 */
export interface OOJSON {
  /** The whole element as it is written, in place of its attributes, text and children: see `ElementEncoder`. */
  __encoded?: EncodedElement;
  /** The element's name. */
  t_: string;
  /** The element's text. Elements with both text and children only occur if a file contains misplaced text. */
  v_?: string;
  /** The child elements, in document order. */
  c_?: OOJSON[];
  [attribute: string]: string | boolean | number | OOJSON[] | EncodedElement | undefined;
}

/** XML that is the same in every part. */
export interface EncodedElement {
  readonly bytes: Uint8Array;
  /** The prefixes in it, in the order in which they appear. The root has to declare them. */
  readonly prefixes: readonly string[];
}
