import type { ProposedPart } from "./proposals.ts";

const none: readonly never[] = [];

/** What a node says of itself, or a sentinel of its children: plain data that is replaced and never changed. */
export class PropertyHolder {
  /** Nothing until the stored document was asked for them. */
  values: unknown;
  /** What users have proposed there who may not know of each other. The values say what comes of it. */
  proposed: readonly ProposedPart[] = none;

  constructor(readonly id: string) {}
}
