/** What a node says of itself, or a sentinel of its children: plain data that is replaced and never changed. */
export class PropertyHolder {
  /** Nothing until the stored document was asked for them. */
  values: unknown;

  constructor(readonly id: string) {}
}
