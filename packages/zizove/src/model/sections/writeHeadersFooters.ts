/*
 * Brings the header and footer parts of a file in line with the relationships of the document.
 * Outdated relationships are dropped first, then new or changed nodes are written with their own
 * relationships, and unchanged ones are skipped. The elements come from `writeHeaderFooter`, which
 * reverses what reading added.
 */
import { type ContentFile, relationshipTypes } from "@zorvy/core-contracts";
import type { Task } from "@zorvy/utils";
import type { TypedElement } from "@zorvy/xsd-types";
import { listIgnorablePrefixes } from "../../elements/listIgnorablePrefixes.ts";
import { savedIdOf } from "../../elements/savedIdOf.ts";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import type { DocumentNode } from "../document/DocumentNode.ts";
import { isAddedParagraph } from "../paragraphs/ensureLastParagraph.ts";
import { writeRelationships } from "../relationships/writeRelationships.ts";
import { writeMoveRanges } from "../revisions/writeMoveRanges.ts";
import { headerFooterKindOf, isHeaderFooterNode } from "./headerFooterNodeUtils.ts";
import type { SectionHeaderNode } from "./SectionHeaderNode.ts";

/** Writes each header and footer to its own part. Parts that the document no longer uses are removed from the file. */
export function* writeHeadersFooters(
  document: DocumentNode,
  mainFile: ContentFile,
  context: ExportContext,
): Task<void> {
  const { rels } = document;
  const relationships = mainFile.ensureRelationships();
  const partTypes: (string | undefined)[] = [relationshipTypes.header, relationshipTypes.footer];
  // A relationship stays if the document still has its id with the same target. One that was given
  // a new target for a copy is dropped too, and the loop then adds it again. This must come before
  // the loop, which checks what is left.
  relationships.retain(({ Id, Type, Target }) => !partTypes.includes(Type) || rels.get(Id)?.target === Target);
  for (const { id: Id, type: Type, target: Target, content: node } of rels.collection) {
    // A part is skipped if it is still related to the main file and its node is as it was read.
    if (!isHeaderFooterNode(node) || (relationships.targets.has(Id) && document.isAsRead(node))) continue;
    const file = relationships.ensureRelationship({ Id, Type, Target }) as ContentFile;
    yield* file.writeContentDeferred(yield* writeHeaderFooter(node, context));
    // Move ranges are handled on the content just written, so this has to follow the writing.
    yield* writeMoveRanges((yield* file.deserializeDeferred())!, context.revisionsTransformer);
    writeRelationships(node.rels, file);
  }
}

function* writeHeaderFooter(node: SectionHeaderNode, context: ExportContext): Task<TypedElement> {
  const children = yield* context.writeBlocks(node);
  // Removes the paragraph that reading appended, for example after a table at the end.
  if (isAddedParagraph(node.lastChild)) children.pop();
  // The unsupported attributes come first so that the values below replace them, notably the
  // extended list of ignorable prefixes.
  return {
    ...node.unsupported,
    __type: "w:CT_HdrFtr",
    __tag: headerFooterKindOf(node) === "header" ? "hdr" : "ftr",
    _id: savedIdOf(node),
    "mc:Ignorable": listIgnorablePrefixes(node.unsupported["mc:Ignorable"]),
    children,
  };
}
