import { type DocumentNode, ModelTreeNode, ParagraphIdentity, SectionIdentity } from "@zorvy/zizove";

/**
 * Edits that met in the past have left some documents without a paragraph or even a section, and no page can show
 * these. Each page that opens one adds the same nodes, so that all have the same document.
 */
export function fillEmptySections(document: DocumentNode): void {
  if (!document.sections.length) add(document, SectionIdentity._typeName);
  for (const section of document.sections) {
    if (![...section.children].some((child) => ParagraphIdentity.is(child))) add(section, ParagraphIdentity._typeName);
  }
}

function add(parent: ModelTreeNode, typeName: string): void {
  // An id of the usual form that no clock gives, and that all pages make of the parent's.
  const id = `qix:${(SectionIdentity.is(parent) ? "1" : "0").padStart(8, "0")}${parent._id.slice(-6)}`;
  parent.append(ModelTreeNode.from({ _typeName: typeName, _id: id }) as ModelTreeNode);
}
