/** The properties of a node or sentinel: plain data that is replaced and never modified. */
export class PropertyHolder {
  /** `undefined` until they are loaded from the stored document. */
  values: unknown;

  constructor(readonly id: string) {}
}
