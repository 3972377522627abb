import { nodeField } from "../../common/fields.ts";
import { UnsupportedRunChildIdentity } from "../../common/identities.ts";
import { FigureNode } from "../figures/FigureNode.ts";
import type { FontString } from "../fonts/FontString.ts";
import { NotesNode } from "../notes/NotesNode.ts";
import { RunTreeStyle } from "../styles/RunTreeStyle.ts";
import { findRenderStyle } from "./findRenderStyle.ts";
import { UnsupportedTreeNode } from "./UnsupportedTreeNode.ts";

/** Unsupported content of a run, with the formatting of the run. */
@UnsupportedRunChildIdentity.identifyAndRegister
export class UnsupportedRunChild extends UnsupportedTreeNode {
  @nodeField(() => RunTreeStyle, { keepsNode: true, madeOnUse: true }) accessor styles!: RunTreeStyle;
  /** The displayed content if the element is a drawing. */
  @nodeField(() => FigureNode) accessor figure: FigureNode | undefined;
  /**
   * The text of a note whose reference was pasted from another document. Other references refer to a note of the file.
   */
  @nodeField(() => NotesNode) accessor ownNote: NotesNode | undefined;

  /** The formatting of text that is displayed for the element, such as the number of a footnote. */
  get renderStyle(): FontString {
    return findRenderStyle(this);
  }
}
