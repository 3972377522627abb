import type { ContentFile } from "@zorvy/core-contracts";
import { logger } from "@zorvy/signals";
import { writeAsset } from "../drawings/assets/assetTransforms.ts";
import { isModelRelationship } from "./isModelRelationship.ts";
import type { RootRelationships } from "./RootRelationships.ts";

/**
 * Writes the relationships that the text of a part refers to. Must be called after writing the new content of the part,
 * because unused pictures and links are removed.
 */
export function writeRelationships(rels: RootRelationships, file: ContentFile): void {
  const carried = [...rels.collection].filter(({ type }) => isModelRelationship(type, rels));
  if (!carried.length && !file.relationships) return;
  const relationships = file.ensureRelationships();
  const kept = new Set<string>();
  relationships.retain(({ Id, Type, Target, TargetMode }) => {
    if (!isModelRelationship(Type, rels)) return true;
    const { type, target, targetMode } = rels.get(Id) ?? {};
    const isSame = type === Type && target === Target && targetMode === TargetMode;
    if (isSame) kept.add(Id!);
    return isSame;
  });
  for (const relationship of carried) {
    if (kept.has(relationship.id)) continue;
    const { id: Id, type: Type, target: Target, targetMode: TargetMode, content } = relationship;
    // A picture that hasn't been downloaded yet is written, too: its bytes are awaited when the file is written.
    if (Target !== undefined) {
      relationships.addRelationship({ Id, Type, Target, TargetMode }, writeAsset(content));
    } else logger.warn(`Broken relationship during transform. Rel id: ${Id}`, "model");
  }
  file.cleanupRelationships();
  file.separateParts();
}
