import type { Typed, TypedElement } from "@zorvy/xsd-types";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import { readInlineWrapper } from "../inline/inlineWrappers.ts";
import { importRunProperties } from "../properties/runProperties.ts";
import { type RevisionElement, separateRevision } from "../revisions/revisionElements.ts";
import { trackedChangesEnabled } from "../revisions/revisionSwitches.ts";
import type { RunTreeStyle } from "../styles/RunTreeStyle.ts";
import { setInitialOwnStyles } from "../styles/setInitialOwnStyles.ts";
import { TextStyles } from "../styles/TextStyles.ts";

/** A node with run formatting. */
type FormattedNode = ModelTreeNode & { styles: RunTreeStyle };

/**
 * Reads a run. Its children become nodes of the paragraph, because the model has no runs. Each of them has the
 * formatting of the run, and is written as a run of its own.
 */
export function readRun(run: Typed<"w:CT_R">, paragraph: ModelTreeNode, context: ImportContext): void {
  const { rPr, children } = run;
  const notes = notesOf(run);
  const first: TypedElement | undefined = children[0];
  if (first?.__tag === "commentReference") context.commentsBuilder.keepReference(first.id as number, run);
  const { revisionsBuilder } = context;
  const place = (node: ModelTreeNode, source: unknown) => {
    paragraph.prepend(node);
    revisionsBuilder.markWithCurrentRunRevisions(node);
    if (!isFormatted(node)) return;
    if (rPr) readRunStyles(node, rPr, revisionsBuilder.ins, context);
    if (source) node.unsupported = { ...node.unsupported, ...notes, __source: source };
    else if (notes) node.unsupported = { ...node.unsupported, ...notes };
  };
  for (let index = children.length - 1; index >= 0; index--) {
    const element: TypedElement = children[index]!;
    if (element.rubyBase) {
      readInlineWrapper({ ...run, children: [element] }, paragraph, context);
      continue;
    }
    const read = context.readRunChild(element, paragraph);
    if (Array.isArray(read)) for (const node of read.toReversed()) place(node, element.__source);
    else if (read) place(read, element.__source);
  }
}

/** Returns the attributes of a run, which are only kept for saving. */
function notesOf(run: TypedElement): Snapshot | undefined {
  let own: Snapshot | undefined;
  for (const name in run) {
    if (name !== "rPr" && name !== "children" && (name === "__source" || !name.startsWith("_"))) {
      (own ??= {})[name] = run[name];
    }
  }
  return own && { __run: own };
}

function isFormatted(node: ModelTreeNode): node is FormattedNode {
  return "styles" in node;
}

/**
 * Sets the formatting of a node from its run or paragraph mark. `insertion` is the insertion that contains the text.
 * Later formatting changes by the author of the insertion are considered part of it.
 */
export function readRunStyles(
  node: FormattedNode,
  rPr: TypedElement,
  insertion: RevisionElement | undefined,
  context: ImportContext,
): void {
  const { properties, change } = splitRunPropertyChange(rPr);
  const current = importRunProperties(properties);
  if (!change || (insertion && insertion.author === change.author)) {
    if (Object.keys(current).length) setInitialOwnStyles(node, { rPr: current });
    return;
  }
  const previous = importRunProperties((change.rPr as TypedElement | undefined) ?? {});
  node.styles.ownStyles = TextStyles.new({ rPr: previous });
  context.revisionsBuilder.markWithChangeRevision(node.styles.ownStyles, change, { rPr: previous }, { rPr: current });
}

/**
 * Separates a tracked formatting change from the properties. A run has it among the children, a paragraph mark as a
 * member.
 */
function splitRunPropertyChange(rPr: TypedElement): { properties: TypedElement; change?: RevisionElement } {
  const { revision, properties } = separateRevision(rPr, "rPrChange");
  if (revision) return { properties, change: revision as RevisionElement };
  const change = trackedChangesEnabled && rPr.children?.findLast((child) => child.__type === "w:CT_RPrChange");
  if (!change) return { properties: rPr };
  return { properties: { ...rPr, children: rPr.children!.filter((child) => child !== change) }, change };
}
