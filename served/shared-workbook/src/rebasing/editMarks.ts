import { type AppliedBundle, type EditInstruction, SheetOp } from "@zorvy/instructions";
import { WHOLE_SHEET } from "@zorvy/ranges";

type Bundle = readonly EditInstruction[];

/** Identifies an edit in every copy of the workbook. */
export interface EditMark {
  /** `undefined` for results of formulas, which are recalculated and can't be undone. */
  readonly id?: string;
  /** The edits that this one undoes. */
  readonly takesBack?: readonly string[];
}

type Marked = EditInstruction & { readonly edit?: EditMark };

/** An instruction without effect, for an undo whose cells were all overwritten by others. */
const NOTHING: EditInstruction = { t: SheetOp.UpdateCells, path: [0, ...WHOLE_SHEET], rows: [], sparse: true };

export function newEditMark(takesBack?: readonly string[]): EditMark {
  return { id: crypto.randomUUID(), ...(takesBack && { takesBack }) };
}

/** Marks the first instruction of a bundle with its edit. */
export function withMark(applied: AppliedBundle, edit: EditMark): AppliedBundle {
  const [first, ...rest] = applied.cmd.bundle;
  if (!first && !edit.takesBack) return applied;
  const marked: Marked = { ...(first ?? NOTHING), edit };
  return { ...applied, cmd: { ...applied.cmd, bundle: [marked, ...rest] } };
}

export function editMarkOf([first]: Bundle): EditMark | undefined {
  return (first as Marked | undefined)?.edit;
}

export function withoutEditMark(step: EditInstruction): EditInstruction {
  const { edit: _, ...plain } = step as Marked;
  return plain;
}

/** Divides a bundle into the edits that were sent together. */
export function editsIn(bundle: Bundle): Bundle[] {
  if (!bundle.length) return [];
  const starts = bundle.flatMap((step, at) => (at && editMarkOf([step]) ? at : []));
  return [0, ...starts].map((start, at) => bundle.slice(start, starts[at]));
}
