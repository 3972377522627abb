import { cleanableRelationshipTypes } from "@zorvy/core-contracts";
import { DocRelationships } from "./DocRelationships.ts";
import type { RootRelationships } from "./RootRelationships.ts";

/**
 * Whether the model contains relationships of this type. The main part also has relationships with parts that don't
 * belong to the text, which are left unchanged in the file.
 */
export function isModelRelationship(type: string | undefined, rels: RootRelationships): boolean {
  return !DocRelationships.is(rels) || cleanableRelationshipTypes.has(type!);
}
