/**
 * An element of an XML part as plain data, which can be sent between processes.
 *
 * Names have the fixed prefix of their namespace (see `namespaceByPrefix`), whatever prefix the file uses. All keys
 * except `t_`, `v_` and `c_` are attributes. Keys with two leading underscores are internal notes and are never
 * written.
 */
export interface OOJSON {
  /** The element's name. */
  t_: string;
  /** The element's text. Elements with both text and children only occur if a file contains misplaced text. */
  v_?: string;
  /** The child elements, in document order. */
  c_?: OOJSON[];
  [attribute: string]: string | boolean | number | OOJSON[] | undefined;
}
