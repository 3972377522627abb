import { logger } from "@zorvy/signals";
import type { DocumentNode } from "../document/DocumentNode.ts";
import { Relationship } from "../relationships/Relationship.ts";
import { headerFooterKinds, pageKinds } from "./headerFooterNodeUtils.ts";

/**
 * Files may use one header for several sections and kinds of pages; here each place has one of its own, so that editing
 * one changes no other. A section that repeats what the one before it shows in the same place goes on to show that; any
 * other repeated use gets a copy.
 */
export function fixReusedHeadersFooters(document: DocumentNode): void {
  const { rels } = document;
  /** The relationships that have each part. Two of them may lead to one part, which each has read for itself. */
  const holders = new Map<string, { id: string; place: string }>();
  const shown = new Map<string, string>();
  const inherited = new Set<string>();
  const used = new Set<string>();
  for (const [index, section] of document.sections.entries()) {
    for (const kind of headerFooterKinds) {
      for (const page of pageKinds) {
        const reference = section[kind];
        let relationship = rels.get(reference[`${page}Id`]);
        if (!relationship?.content) continue;
        const place = `${kind}_${page}`;
        const part = relationship.target ?? relationship.id;
        if (shown.get(place) === part) {
          inherited.add(relationship.id);
          reference[`${page}Id`] = undefined;
          continue;
        }
        shown.set(place, part);
        const holder = holders.get(part);
        if (holder) {
          const message = `Section ${index + 1} references ${place} which is the same as ${holder.place} of a previous section`;
          logger.warn(message, "transformator");
          if (holder.id === relationship.id) relationship = relationship.cloneWithNewId();
          relationship.target = kind === "header" ? Relationship.newHeaderTarget() : Relationship.newFooterTarget();
          rels.add(relationship);
          reference[`${page}Id`] = relationship.id;
        }
        holders.set(relationship.target ?? relationship.id, { id: relationship.id, place });
        used.add(relationship.id);
      }
    }
  }
  for (const id of inherited) if (!used.has(id)) rels.remove(id);
}
