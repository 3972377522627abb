import { AssetRef } from "../Drawing/assets/AssetRef.ts";
import type { Relationship } from "./Relationship.ts";

/** Whether a relationship leads anywhere: the bytes of a picture that was just inserted may still be on their way. */
export function isExportableRelationship({ target, content }: Relationship): boolean {
  return target !== undefined && (!AssetRef.is(content) || Boolean(content.hash));
}
