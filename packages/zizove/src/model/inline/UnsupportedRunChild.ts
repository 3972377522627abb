import { nodeField } from "../../common/fields.ts";
import { UnsupportedRunChildIdentity } from "../../common/identities.ts";
import { FigureNode } from "../figures/FigureNode.ts";
import type { FontString } from "../fonts/FontString.ts";
import { NotesNode } from "../notes/NotesNode.ts";
import { RunTreeStyle } from "../styles/RunTreeStyle.ts";
import { findRenderStyle } from "./findRenderStyle.ts";
import { UnsupportedTreeNode } from "./UnsupportedTreeNode.ts";

/** A part of a run that the program doesn't understand, with the run's formatting. */
@UnsupportedRunChildIdentity.identifyAndRegister
export class UnsupportedRunChild extends UnsupportedTreeNode {
  @nodeField(() => RunTreeStyle, { keepsNode: true, madeOnUse: true }) accessor styles!: RunTreeStyle;
  /** What shows of a drawing. */
  @nodeField(() => FigureNode) accessor figure: FigureNode | undefined;
  /** The note that a reference has brought from another text. Others name one of their file. */
  @nodeField(() => NotesNode) accessor ownNote: NotesNode | undefined;

  /** How text is drawn that stands for the element, such as the number of a footnote. */
  get renderStyle(): FontString {
    return findRenderStyle(this);
  }
}
