/*
 * Turns a paragraph element into a `ParagraphNode` at the start of its parent. Remaining
 * attributes are kept in `unsupported`, the properties become own styles or a change revision, and
 * the children go to `context.readInlines`. The paragraph mark is handled with the properties: its
 * formatting lands on the glyph node, and its revisions are either registered with the revisions
 * builder or kept for saving.
 */
import type { Typed, TypedElement } from "@zorvy/xsd-types";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import { importParagraphProperties } from "../properties/paragraphProperties.ts";
import { separateRevision } from "../revisions/revisionElements.ts";
import { trackedChangesEnabled } from "../revisions/revisionSwitches.ts";
import { ParagraphStyles } from "../styles/ParagraphStyles.ts";
import { setInitialOwnStyles } from "../styles/setInitialOwnStyles.ts";
import { ParagraphNode } from "./ParagraphNode.ts";
import { readRunStyles } from "./readRun.ts";

/** Reads a paragraph, and inserts it at the start of its parent. */
export function readParagraph(element: Typed<"w:CT_P">, parent: ModelTreeNode, context: ImportContext): void {
  const { pPr, children, _id, __type, __tag, __prefix, ...unsupported } = element;
  const paragraph = new ParagraphNode(_id);
  paragraph.unsupported = unsupported;
  // Comes before the properties are read, because `readMark` needs `paragraph.parent` at the end
  // of a section. Siblings keep their order only when they are read from last to first.
  parent.prepend(paragraph);
  if (pPr) readProperties(pPr, paragraph, context);
  context.readInlines(children, paragraph);
}

function readProperties(pPr: Typed<"w:CT_PPr">, paragraph: ParagraphNode, context: ImportContext): void {
  const { rPr, sectPr, ...others } = pPr;
  const { revision: pPrChange, properties } = separateRevision(others, "pPrChange");
  if (properties.framePr || pPrChange?.pPr?.framePr) context.refuseIfStrict("framePr is not supported");
  const current = importParagraphProperties(properties);
  if (pPrChange) {
    // The own styles hold the formatting from before the change, and the revision gets both
    // states; `writeProperties` relies on that split. A change without `pPr` counts as one from no
    // formatting.
    const previous = importParagraphProperties((pPrChange.pPr as TypedElement | undefined) ?? {});
    const styles = setOwnStyles(paragraph, previous);
    context.revisionsBuilder.markWithChangeRevision(styles, pPrChange, { pPr: previous }, { pPr: current });
  } else if (Object.keys(current).length) setInitialOwnStyles(paragraph, { pPr: current });
  if (rPr) readMark(rPr, paragraph, context);
}

function setOwnStyles(paragraph: ParagraphNode, pPr: Snapshot): ParagraphStyles {
  return (paragraph.styles.ownStyles = ParagraphStyles.new({ pPr }));
}

/** Reads the formatting and the revisions of the paragraph mark. */
function readMark(rPr: Typed<"w:CT_ParaRPr">, paragraph: ParagraphNode, context: ImportContext): void {
  const { ins, del, moveTo, moveFrom, ...properties } = rPr;
  const marks = { ins: ins ?? moveTo, del: del ?? moveFrom };
  const { glyphNode: mark } = paragraph;
  readRunStyles(mark, properties, marks.ins, context);
  if (!marks.ins && !marks.del) return;
  const isTracked = trackedChangesEnabled && (mark.isParagraphSplitter() || mark.isSectionSplitter());
  // The revisions of a mark that ends a section also go on the section's tail, where `writeMark`
  // looks for them.
  if (isTracked && mark.isSectionSplitter()) context.revisionsBuilder.markWithRevisions(paragraph.parent!.tail!, marks);
  if (isTracked) context.revisionsBuilder.markWithRevisions(mark, marks);
  // The last paragraph mark doesn't separate paragraphs, so its revisions can't be accepted or rejected.
  else mark.unsupported = { __marks: marks };
}
