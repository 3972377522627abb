import { cleanableRelationshipTypes } from "@zorvy/core-contracts";
import { DocRelationships } from "./DocRelationships.ts";
import type { RootRelationships } from "./RootRelationships.ts";

/**
 * Whether the model has the relationships of a type. The main part also leads to parts that have nothing to do with its
 * text; the file keeps those.
 */
export function isCarriedRelationship(type: string | undefined, rels: RootRelationships): boolean {
  return !DocRelationships.is(rels) || cleanableRelationshipTypes.has(type!);
}
