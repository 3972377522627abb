import { type DocumentNode, ModelTreeNode, ParagraphIdentity, SectionIdentity } from "@zorvy/zizove";

/**
 * Adds a section and a paragraph where they are missing. Conflicting edits in the past have left some documents without
 * them, and these can't be shown. All web pages add the same nodes, so that the documents stay equal.
 */
export function fillEmptySections(document: DocumentNode): void {
  if (!document.sections.length) add(document, SectionIdentity._typeName);
  for (const section of document.sections) {
    if (![...section.children].some((child) => ParagraphIdentity.is(child))) add(section, ParagraphIdentity._typeName);
  }
}

function add(parent: ModelTreeNode, typeName: string): void {
  // The id has the usual format and depends only on the parent's, so it is the same in all web pages. No clock
  // generates it.
  const id = `qix:${(SectionIdentity.is(parent) ? "1" : "0").padStart(8, "0")}${parent._id.slice(-6)}`;
  parent.append(ModelTreeNode.from({ _typeName: typeName, _id: id }) as ModelTreeNode);
}
