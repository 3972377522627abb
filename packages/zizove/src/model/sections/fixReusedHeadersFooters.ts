import { logger } from "@zorvy/signals";
import type { DocumentNode } from "../document/DocumentNode.ts";
import { Relationship } from "../relationships/Relationship.ts";
import { headerFooterKinds, pageKinds } from "./headerFooterNodeUtils.ts";

/**
 * Ensures that each header and footer is used only once, so that editing it doesn't change others. In files, several
 * sections and kinds of pages can share one. If a section repeats the header of the previous one, it inherits it
 * instead. All other repeated uses get a copy.
 */
export function fixReusedHeadersFooters(document: DocumentNode): void {
  const { rels } = document;
  /**
   * The first use of each part. Several relationships can refer to the same part, and each then has its own copy of the
   * content.
   */
  const holders = new Map<string, { id: string; place: string }>();
  const displayed = new Map<string, string>();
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
        if (displayed.get(place) === part) {
          inherited.add(relationship.id);
          reference[`${page}Id`] = undefined;
          continue;
        }
        displayed.set(place, part);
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
