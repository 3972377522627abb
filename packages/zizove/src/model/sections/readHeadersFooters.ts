/*
 * Goes through the relationships of the main part, reads each header or footer part into a node
 * and stores it as the content of a relationship in the document. Once all are read, shared ones
 * are separated. The sections must already be in the document by then, because their references
 * are what gets compared and changed.
 */
import type { ContentFile } from "@zorvy/core-contracts";
import { logger } from "@zorvy/signals";
import type { Task } from "@zorvy/utils";
import { get } from "@zorvy/xsd-types";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import { ensureLastParagraph } from "../paragraphs/ensureLastParagraph.ts";
import { Relationship } from "../relationships/Relationship.ts";
import { readRelationships } from "../relationships/readRelationships.ts";
import { fixReusedHeadersFooters } from "./fixReusedHeadersFooters.ts";
import { SectionFooterNode } from "./SectionFooterNode.ts";
import { SectionHeaderNode } from "./SectionHeaderNode.ts";

/** Reads the headers and footers of the sections, each from its own part. */
export function* readHeadersFooters(mainFile: ContentFile, context: ImportContext): Task<void> {
  const { rels } = context.root;
  for (const { Id, Type, Target } of mainFile.relationships?.children ?? []) {
    const file = mainFile.relationships!.targets.get(Id!);
    // Relationships of other kinds, and those without a target file, are skipped here.
    if (!file?.isOOXMLFile() || !file.matchTypeFromConfig(get("w:CT_HdrFtr"))) continue;
    const relationship = Relationship.new({ id: Id, type: Type, target: Target });
    rels.add(relationship);
    relationship.set(yield* readHeaderFooter(file as ContentFile, context));
  }
  // This has to wait for the loop, because references to relationships without content are
  // ignored.
  fixReusedHeadersFooters(context.root);
}

function* readHeaderFooter(file: ContentFile, parentContext: ImportContext): Task<SectionHeaderNode> {
  const element = (yield* file.readContentDeferred())!;
  file.unifyRelationships();
  // What remains in `unsupported` is kept on the node and spread into the element again when
  // saving.
  const { _id, __type, __tag, __prefix, children, ...unsupported } = element;
  const node = __tag === "ftr" ? new SectionFooterNode(_id) : new SectionHeaderNode(_id);
  node.unsupported = unsupported;
  readRelationships(file, node.rels);
  const context = parentContext.produce({ file });
  yield* context.readBlocks(children ?? [], node);
  // The appended paragraph is recognized and left out again by `writeHeaderFooter`.
  if (ensureLastParagraph(node)) {
    const [reader, place] = __tag === "ftr" ? ["toSectionFooterNode", "footer"] : ["toSectionHeaderNode", "header"];
    logger.warn(`[${reader}] appended missing paragraph at the end of ${place}`, "transformator");
  }
  context.closeStory();
  return node;
}
