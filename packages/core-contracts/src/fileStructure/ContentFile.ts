import { cleanableRelationshipTypes, newRelationshipId } from "../partTypes/relationshipTypes.ts";
import { OOXMLFile } from "./OOXMLFile.ts";
import type { Relationship, RelationshipsFile } from "./RelationshipsFile.ts";
import { collectRelationshipIds, visitRelationshipUsages } from "./relationshipUsages.ts";

/** An XML part that can refer to others through relationships of its own. */
export class ContentFile extends OOXMLFile {
  relationships: RelationshipsFile | undefined;
  /** The relationships part that led here last. */
  referencedFrom: RelationshipsFile | undefined;
  /** Every relationship id that `unifyRelationships` has met or made. */
  readonly availableRelationshipIds = new Set<string>();

  override isReferencable(): this is ContentFile {
    return true;
  }

  override isContentFile(): this is ContentFile {
    return true;
  }

  /** The part's relationships, which are made if it has none. */
  ensureRelationships(): RelationshipsFile {
    return this.structure.ensureRelationships(this);
  }

  /**
   * Gives each place in the content that names a picture, other media or a link a relationship of its own, so that it can be
   * changed or removed alone, and drops those that nothing names any longer.
   */
  unifyRelationships(): void {
    const { relationships, content } = this;
    if (!relationships) return;
    const byId = new Map<string, Relationship>();
    for (const relationship of relationships.children) {
      this.availableRelationshipIds.add(relationship.Id!);
      if (cleanableRelationshipTypes.has(relationship.Type!)) byId.set(relationship.Id!, relationship);
    }
    if (!byId.size) return;
    const used = new Set<string>();
    if (content) {
      visitRelationshipUsages(
        content,
        (id) => {
          if (!used.has(id)) {
            used.add(id);
            return id;
          }
          const copy = { ...byId.get(id)!, Id: newRelationshipId() };
          relationships.children.push(copy);
          const target = relationships.targets.get(id);
          if (target) relationships.targets.set(copy.Id, target);
          used.add(copy.Id);
          this.availableRelationshipIds.add(copy.Id);
          return copy.Id;
        },
        byId,
      );
    }
    relationships.cleanupRelationships(used);
  }

  /** Drops pictures, media and links that the content doesn't name. */
  cleanupRelationships(): void {
    const { relationships } = this;
    if (!relationships?.children.some(({ Type }) => cleanableRelationshipTypes.has(Type!))) return;
    const used = new Set<string>();
    const content = this.deserialize();
    if (content) collectRelationshipIds(content, used);
    relationships.cleanupRelationships(used);
  }
}
