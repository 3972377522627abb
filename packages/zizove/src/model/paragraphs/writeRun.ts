/*
 * Builds the run around one written node, and the formatting element for runs and paragraph marks.
 * `writeRun` gets its formatting from `writeRunStyles`, which turns the own styles, and a tracked
 * change of them if there is one, into a single `rPr` element or nothing.
 */
import type { TypedElement } from "@zorvy/xsd-types";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import { exportRunProperties } from "../properties/runProperties.ts";
import { revisionsToWrite, writePropertyChange } from "../revisions/revisionElements.ts";
import { peekOwnStyles } from "../styles/peekOwnStyles.ts";

/** Writes a run with the element of a single node. */
export function writeRun(node: ModelTreeNode, child: TypedElement, context: ExportContext): TypedElement {
  const { __run: notes, __source: source } = node.unsupported;
  if (source) child.__source = source;
  const rPr = writeRunStyles(node, "w:CT_RPr", context);
  const run: TypedElement = { __type: "w:CT_R", __tag: "r", rPr, children: [child] };
  // The notes can't overwrite `rPr` or `children`, because `readRun` leaves both out when it
  // collects them.
  return notes ? Object.assign(run, notes) : run;
}

/** Writes the formatting of a run or paragraph mark. */
export function writeRunStyles(
  node: ModelTreeNode,
  type: "w:CT_RPr" | "w:CT_ParaRPr",
  context: ExportContext,
): TypedElement | undefined {
  const ownStyles = peekOwnStyles(node);
  if (!ownStyles) return undefined;
  const { rPr: own } = ownStyles;
  const { change } = revisionsToWrite(ownStyles);
  if (!change) return own && exportRunProperties(own, type);
  const { rPr } = change.result;
  // The result of the change is the main content, and the own styles are the previous formatting.
  // Without current formatting an empty element is still needed, as it has to hold the change.
  const element: TypedElement = rPr ? exportRunProperties(rPr, type) : { __type: type, __tag: "rPr", children: [] };
  const isMark = type === "w:CT_ParaRPr";
  const previousType = isMark ? "w:CT_ParaRPrOriginal" : "w:CT_RPrOriginal";
  const previous = own ? exportRunProperties(own, previousType) : { __type: previousType, __tag: "rPr", children: [] };
  const written = writePropertyChange(change, "rPr", previous, context);
  if (isMark) element.rPrChange = { ...written, __type: "w:CT_ParaRPrChange" };
  else element.children!.push(written);
  return element;
}
