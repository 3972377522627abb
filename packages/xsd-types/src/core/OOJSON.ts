/**
 * A tree of generic nodes, in which a node can hold further nodes and other keys hold attributes.
 */
export interface OOJSON {
  t_: string;
  v_?: string;
  c_?: OOJSON[];
  /**
   * The type is wide enough to cover the named members as well, so an attribute's value must be
   * narrowed before use.
   */
  [attribute: string]: unknown;
}
