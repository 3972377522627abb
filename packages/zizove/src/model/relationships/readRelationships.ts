/*
 * Turns the relationship elements of a part into model nodes with their content attached, and
 * skips those that the model doesn't contain.
 */
import type { ContentFile } from "@zorvy/core-contracts";
import { readAsset } from "../drawings/assets/assetTransforms.ts";
import { isModelRelationship } from "./isModelRelationship.ts";
import { Relationship } from "./Relationship.ts";
import type { RootRelationships } from "./RootRelationships.ts";

/** Reads the relationships that the text of a part refers to. */
export function readRelationships(file: ContentFile, rels: RootRelationships): void {
  for (const element of file.relationships?.children ?? []) {
    if (!isModelRelationship(element.Type, rels)) continue;
    const relationship = new Relationship();
    relationship.id = element.Id!;
    relationship.type = element.Type ?? "";
    relationship.target = element.Target;
    relationship.targetMode = element.TargetMode;
    // The id must be set by now, because the collection finds its nodes by id. An element with an
    // id that was already read replaces the earlier one.
    rels.add(relationship.set(readAsset(file.relationships!.targets.get(element.Id!))));
  }
}
