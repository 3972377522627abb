import type { ContentFile, OOXMLFile } from "@zorvy/core-contracts";
import { get, type Typed, type TypeName } from "@zorvy/xsd-types";
import type { ModelNode } from "../common/ModelNode.ts";
import type { DocumentNode } from "../model/document/DocumentNode.ts";

/**
 * Returns the part that a file refers to and whose root element has the given type, such as the settings or the styles.
 */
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
 * Replaces the content of the part with the type of `element`. Creates the part with the given relationship if the file
 * has none.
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

/** Whether a part of the file is still up to date with `node`. It is then kept unchanged, byte for byte. */
export function isPartUnchanged(file: ContentFile, type: TypeName, document: DocumentNode, node: ModelNode): boolean {
  // A node that was created only by reading it has no part, and needs none.
  return document.isAsRead(node) && (node.changedAt === 0 || findPart(file, type) !== undefined);
}
