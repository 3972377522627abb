import {
  type AppliedBundle,
  type EditInstruction,
  type EditMark,
  type InstructionCommand,
  SheetOp,
} from "@zorvy/instructions";
import type { KeptInstruction } from "./namedItems.ts";

type Bundle = readonly EditInstruction[];
type Steps = readonly KeptInstruction[];

/** Changes nothing, since no string stands there. */
const NOTHING: EditInstruction = { t: SheetOp.DeleteElement, path: ["sst", "si", -1], ifUnused: true };

const ids = new WeakMap<InstructionCommand, string>();

/** What an edit is called for good. One that a closed page has left brings its id along. */
export function idOf({ cmd, rollback }: AppliedBundle): string {
  let id = cmd.bundle[0]?.mark?.id ?? ids.get(rollback);
  if (!id) ids.set(rollback, (id = crypto.randomUUID()));
  return id;
}

const sent = new WeakMap<InstructionCommand, Steps>();

/** Keeps what an edit has done, in a form that can wait. */
export function keepSent({ rollback }: AppliedBundle, steps: Steps): void {
  sent.set(rollback, steps);
}

/** Returns what has been kept of an edit with this rollback. */
export function sentSteps(rollback: InstructionCommand): Steps {
  return sent.get(rollback) ?? [];
}

export function withMark([first = NOTHING, ...rest]: Bundle, mark: EditMark): Bundle {
  return [{ ...first, mark }, ...rest];
}

export function withoutMark(bundle: Bundle): Bundle {
  const [first, ...rest] = bundle;
  if (!first?.mark) return bundle;
  const { mark: _, ...step } = first;
  return step.t === NOTHING.t && `${step.path}` === `${NOTHING.path}` ? rest : [step, ...rest];
}

/** The edits of a bundle in which several were sent. */
export function editsIn(bundle: Bundle): readonly Bundle[] {
  const starts = bundle.flatMap((step, at) => (at === 0 || step.mark ? at : []));
  return starts.map((start, at) => bundle.slice(start, starts[at + 1]));
}
