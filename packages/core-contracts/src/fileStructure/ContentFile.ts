import { VError } from "@zorvy/utils";
import { cleanableRelationshipTypes, newRelationshipId } from "../partTypes/relationshipTypes.ts";
import { relationshipTargetFor } from "../paths/paths.ts";
import type { AssetFile } from "./AssetFile.ts";
import { OOXMLFile } from "./OOXMLFile.ts";
import type { Relationship, RelationshipsFile } from "./RelationshipsFile.ts";
import { collectRelationshipIds, visitRelationshipUsages, withOwnRelationships } from "./relationshipUsages.ts";

/** An XML part that can have relationships to other parts. */
export class ContentFile extends OOXMLFile {
  relationships: RelationshipsFile | undefined;
  /** The relationships part that refers to this one. If there are several, the last one. */
  referencedFrom: RelationshipsFile | undefined;
  /** All relationship ids that `unifyRelationships` has found or created. */
  readonly availableRelationshipIds = new Set<string>();
  /** The copies that `separateParts` has created, which it uses again the next time. */
  readonly #copies = new Map<string, { readonly relationship: Relationship; readonly part: AssetFile | ContentFile }>();

  override isReferencable(): this is ContentFile {
    return true;
  }

  override isContentFile(): this is ContentFile {
    return true;
  }

  assertRelationships(): asserts this is this & { relationships: RelationshipsFile } {
    if (this.relationships) return;
    throw new VError("Relationships file not defined for {path}", { additional: { path: this.path } });
  }

  /** Returns the part's relationships, and creates them if necessary. */
  ensureRelationships(): RelationshipsFile {
    return this.structure.ensureRelationships(this);
  }

  /**
   * Gives each reference to a picture, media file or link a separate relationship, so that it can be changed or removed
   * alone. Removes those that are unused.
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

  /** Removes relationships to pictures, media files and links that the content doesn't use. */
  cleanupRelationships(): void {
    const { relationships } = this;
    if (!relationships?.children.some(({ Type }) => cleanableRelationshipTypes.has(Type!))) return;
    const used = new Set<string>();
    const content = this.deserialize();
    if (content) collectRelationshipIds(content, used);
    relationships.cleanupRelationships(used);
  }

  /**
   * Gives each chart and embedded object in the content a separate part, because copies within a document refer to the
   * same one. Must be called after the content was written.
   */
  separateParts(): void {
    const { relationships, structure } = this;
    if (!relationships) return;
    const copies = new Set(Array.from(this.#copies.values(), ({ relationship }) => relationship.Id));
    relationships.retain(({ Id }) => !copies.has(Id));
    const { targets, children } = relationships;
    const embedded = new Map<string, Relationship>();
    for (const relationship of children) {
      const { Id: id = "", Type: type = "" } = relationship;
      const isShared = cleanableRelationshipTypes.has(type) || structure.targetContentTypes.has(type);
      if (!isShared && targets.has(id)) embedded.set(id, relationship);
    }
    const content = embedded.size ? this.deserialize() : undefined;
    if (!content) return;
    const used = new Map<string, number>();
    const separated = withOwnRelationships(content, embedded, (id) => {
      const times = used.get(id) ?? 0;
      used.set(id, times + 1);
      if (!times) return id;
      const key = `${id} ${times}`;
      if (!this.#copies.has(key)) {
        const part = structure.copyFile(targets.get(id)!);
        const Target = relationshipTargetFor(part.path, this.path);
        this.#copies.set(key, { relationship: { ...embedded.get(id)!, Id: newRelationshipId(), Target }, part });
      }
      const { relationship, part } = this.#copies.get(key)!;
      children.push(relationship);
      targets.set(relationship.Id!, part);
      return relationship.Id;
    });
    if (separated !== content) this.setSource(separated);
  }
}
