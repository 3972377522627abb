import type { DocumentNode } from "@zorvy/zizove";
import { normalized } from "./normalized.ts";

/** All that a document says, in a form that doesn't depend on how it is held. */
export function stateOf(document: DocumentNode): unknown {
  return normalized(document.snap({ drawsIds: true }));
}
