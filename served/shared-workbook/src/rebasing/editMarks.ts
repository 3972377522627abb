import { type AppliedBundle, type EditInstruction, SheetOp } from "@zorvy/instructions";
import { WHOLE_SHEET } from "@zorvy/ranges";

type Bundle = readonly EditInstruction[];

/** What tells an edit from all others, in every copy of the workbook. */
export interface EditMark {
  /** The results of formulas have none: they follow by themselves, and nobody takes them back. */
  readonly id?: string;
  /** The edits that it takes back. */
  readonly takesBack?: readonly string[];
}

type Marked = EditInstruction & { readonly edit?: EditMark };

/** Stands for an edit that changes nothing: others may have overwritten all that it takes back. */
const NOTHING: EditInstruction = { t: SheetOp.UpdateCells, path: [0, ...WHOLE_SHEET], rows: [], sparse: true };

export function newMark(takesBack?: readonly string[]): EditMark {
  return { id: crypto.randomUUID(), ...(takesBack && { takesBack }) };
}

/** The first instruction of a bundle says which edit this is. */
export function withMark(applied: AppliedBundle, edit: EditMark): AppliedBundle {
  const [first, ...rest] = applied.cmd.bundle;
  if (!first && !edit.takesBack) return applied;
  const marked: Marked = { ...(first ?? NOTHING), edit };
  return { ...applied, cmd: { ...applied.cmd, bundle: [marked, ...rest] } };
}

export function markOf([first]: Bundle): EditMark | undefined {
  return (first as Marked | undefined)?.edit;
}

export function withoutMark(step: EditInstruction): EditInstruction {
  const { edit: _, ...plain } = step as Marked;
  return plain;
}

/** The edits that were sent together. */
export function editsIn(bundle: Bundle): Bundle[] {
  if (!bundle.length) return [];
  const starts = bundle.flatMap((step, at) => (at && markOf([step]) ? at : []));
  return [0, ...starts].map((start, at) => bundle.slice(start, starts[at]));
}
