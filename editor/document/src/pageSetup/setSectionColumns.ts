import { ParagraphIdentity } from "@zorvy/zizove";
import { command } from "../editing/command.ts";
import { beginParagraphOutside } from "../fields/leaveFieldsAt.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { beginSectionAt, sectionBlockOf } from "./breaks.ts";
import { changeGeometry, findChangeFault } from "./changeGeometry.ts";
import type { GeometryChange, GeometryFault } from "./geometry.ts";
import { sectionOf, sectionsBetween, selectedSections } from "./sections.ts";

/** Whether the selection is a single range in the body. */
export function canSetColumns(): boolean {
  const { ranges, first } = editorSelection;
  return ranges.length === 1 && first.from.node.closestRoot.isRoot;
}

/**
 * Sets the columns of the current section. If text is selected, puts it into a section of its own, including all of a
 * partly selected paragraph or table. If the columns don't fit, changes nothing and returns the reason.
 */
export const setSectionColumns = command(
  { actionName: "setSectionColumns" },
  (cols: GeometryChange["cols"]): GeometryFault | undefined => {
    if (!canSetColumns()) return undefined;
    const changeOf = () => ({ cols });
    const fault = findChangeFault(selectedSections(), changeOf);
    if (fault) return fault;
    return changeGeometry(editorSelection.kind === "text" ? isolateSelection() : selectedSections(), changeOf);
  },
);

/** Inserts section breaks around the selected paragraphs if necessary, and returns the sections between them. */
function isolateSelection() {
  const [first, last] = [editorSelection.first.from, editorSelection.first.to].map(({ node }) => sectionBlockOf(node));
  const following = (ParagraphIdentity.is(last) && beginParagraphOutside(last.tail!)) || last!.nextSibling!;
  if (!following.isSentinel) beginSectionAt(following, "continuous");
  const start = (ParagraphIdentity.is(first) && beginParagraphOutside(first.firstChild!, "prev")) || first!;
  const section = beginSectionAt(start, "continuous");
  return sectionsBetween(section, sectionOf(last!));
}
