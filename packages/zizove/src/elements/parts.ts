import type { ContentFile, OOXMLFile } from "@zorvy/core-contracts";
import { get, type Typed, type TypeName } from "@zorvy/xsd-types";
import type { ModelNode } from "../common/ModelNode.ts";
import type { DocumentNode } from "../model/document/DocumentNode.ts";

/** The part that a file refers to and whose root element is of a type: its settings, its styles. */
export function findPart<Name extends TypeName>(
  file: Pick<ContentFile, "relationships">,
  type: Name,
): (OOXMLFile & { content: Typed<Name> }) | undefined {
  for (const target of file.relationships?.targets.values() ?? []) {
    if (target.isOOXMLFile() && target.matchTypeFromConfig(get(type))) return target;
  }
  return undefined;
}

/**
 * Replaces the content of such a part. A file that has none gets one, to which a relationship of the type given leads.
 */
export function writePart<Name extends TypeName>(
  file: ContentFile,
  element: Typed<Name>,
  relationship: { Type: string; Target: string },
): void {
  const part = findPart(file, element.__type as Name);
  if (part) part.content = element;
  else file.ensureRelationships().ensureRelationship(relationship, { ensureBy: "contentType", content: element });
}

/** Whether the part of a file still says what a part of the document says. Then it stays, byte for byte. */
export function isPartCurrent(file: ContentFile, type: TypeName, document: DocumentNode, node: ModelNode): boolean {
  // What was only made because it was read has no part, and needs none.
  return document.isAsRead(node) && (node.changedAt === 0 || findPart(file, type) !== undefined);
}
