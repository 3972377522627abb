/**
 * One element of an XML part as plain data, so that it travels between processes unchanged.
 *
 * Names carry the fixed prefix of their namespace (see `namespaceByPrefix`), whatever the file called it. Every key but
 * `t_`, `v_` and `c_` is an attribute; keys that begin with two underscores are notes of whoever holds the tree and are
 * never written.
 */
export interface OOJSON {
  /** The element's name. */
  t_: string;
  /** Its text. Only elements that something has strayed into have children, too. */
  v_?: string;
  /** Its child elements, in document order. */
  c_?: OOJSON[];
  [attribute: string]: string | boolean | number | OOJSON[] | undefined;
}
