import type { ContentFile } from "@zorvy/core-contracts";
import { logger } from "@zorvy/signals";
import { writeAsset } from "../drawings/assets/assetTransforms.ts";
import { isCarriedRelationship } from "./isCarriedRelationship.ts";
import type { RootRelationships } from "./RootRelationships.ts";

/**
 * Writes what the text of a part refers to. The part has its new content already: pictures and links that are no longer
 * in it stay out of the file.
 */
export function writeRelationships(rels: RootRelationships, file: ContentFile): void {
  const carried = [...rels.collection].filter(({ type }) => isCarriedRelationship(type, rels));
  if (!carried.length && !file.relationships) return;
  const relationships = file.ensureRelationships();
  const kept = new Set<string>();
  relationships.retain(({ Id, Type, Target, TargetMode }) => {
    if (!isCarriedRelationship(Type, rels)) return true;
    const { type, target, targetMode } = rels.get(Id) ?? {};
    const isSame = type === Type && target === Target && targetMode === TargetMode;
    if (isSame) kept.add(Id!);
    return isSame;
  });
  for (const relationship of carried) {
    if (kept.has(relationship.id)) continue;
    const { id: Id, type: Type, target: Target, targetMode: TargetMode, content } = relationship;
    // A picture whose bytes are still on their way has its place too: whoever writes the file waits for them.
    if (Target !== undefined) {
      relationships.addRelationship({ Id, Type, Target, TargetMode }, writeAsset(content));
    } else logger.warn(`Broken relationship during transform. Rel id: ${Id}`, "model");
  }
  file.cleanupRelationships();
  file.separateParts();
}
