import {
  type AppliedBundle,
  type EditInstruction,
  indexedListAt,
  isTaken,
  nameOfCopy,
  SheetNames,
  SheetOp,
} from "@zorvy/instructions";
import { findFaults, InstructionContext, type SheetContext } from "@zorvy/sheet-operations";
import { derived, type SpreadsheetModel } from "@zorvy/workbook";
import { namesAfter, type Reason } from "../rebasing/Reason.ts";
import { reasonWithout, rebase } from "../rebasing/rebase.ts";
import { spellOut } from "../rebasing/spellOut.ts";
import { ItemFinder, type KeptInstruction, keep } from "./KeptInstruction.ts";

type Steps = readonly KeptInstruction[];

/** What has come of an own edit behind those of others. */
export interface MadeAgain extends AppliedBundle {
  /** What others have done, as it is in front of the edit. */
  readonly inFront: Reason;
  /** The same behind it. */
  readonly behind: Reason;
  readonly steps: Steps;
  readonly back: Steps;
}

/** An edit of this page's user, and what takes it back, as both are by now behind what others have done. */
export class OwnEdit {
  #steps: Steps;
  #back: Steps;

  /** `takesBack` are the edits that it undoes or redoes, oldest first. */
  constructor(
    before: SpreadsheetModel,
    public applied: AppliedBundle,
    private readonly takesBack: readonly OwnEdit[] = [],
  ) {
    [this.#steps, this.#back] = waysOf(before, applied);
  }

  get back(): Steps {
    return this.#back;
  }

  /** Moves what takes the edit back over what others have done since. Returns that as it is without the edit. */
  followBack(reason: Reason): Reason {
    const { own, reason: behind } = rebase(this.#back, reason, true);
    this.#back = own;
    return behind;
  }

  /**
   * Makes the edit on a workbook to which others have led from the one that it was made for, where that can be done.
   * `again` has the edits that were made again in front of it.
   */
  makeAgain(
    host: SheetContext,
    model: SpreadsheetModel,
    reason: Reason,
    again: ReadonlyMap<OwnEdit, MadeAgain>,
  ): MadeAgain {
    const taken = this.takesBack.flatMap((edit) => again.get(edit) ?? []);
    // Then all is as it was in front of those.
    const isWhole = taken.length > 0 && taken.length === this.takesBack.length;
    const { own, reason: behind } = isWhole
      ? { own: taken.toReversed().flatMap(({ back }) => back), reason: taken[0]!.inFront }
      : rebase(this.#steps, reason, this.takesBack.length > 0);
    const applied = applyKept(host, model, own);
    if (!applied)
      return { ...nothingOn(model), steps: [], back: [], inFront: reason, behind: reasonWithout(this.#steps, reason) };
    const [steps, back] = waysOf(model, applied);
    return { ...applied, steps, back, inFront: reason, behind: withNamesOf(applied.model, behind) };
  }

  become(made: MadeAgain): void {
    this.applied = made;
    [this.#steps, this.#back] = [made.steps, made.back];
  }
}

function waysOf(before: SpreadsheetModel, { model, cmd, rollback }: AppliedBundle): [Steps, Steps] {
  return [
    spellOut(before, cmd.bundle).map((step) => keep(step, [model, before])),
    spellOut(model, rollback.bundle).map((step) => keep(step, [before, model])),
  ];
}

/** Others may have just given a sheet the name that a new one was to get. */
function withFreeName(model: SpreadsheetModel, step: EditInstruction): EditInstruction {
  if (step.t !== SheetOp.AddWorksheet) return step;
  const { names } = SheetNames.of(model);
  return isTaken(step.name, names) ? { ...step, name: nameOfCopy(step.name, names) } : step;
}

/** Formulas that are written behind an edit name its sheets as these are called now. */
function withNamesOf(model: SpreadsheetModel, { steps, names }: Reason): Reason {
  const known = steps.reduce(namesAfter, names);
  const renamings = SheetNames.of(model).names.flatMap((v, sheet): EditInstruction[] =>
    v === known[sheet]
      ? []
      : [{ t: SheetOp.UpdateElement, path: ["workbook", "sheets", "sheet", sheet], prop: "name", v }],
  );
  return { steps: [...steps, ...renamings], names };
}

/** What others have done to a workbook, for edits that were made without that. */
export function reasonOf(model: SpreadsheetModel, bundle: readonly EditInstruction[]): Reason {
  // Strings, formats and the like are found by what they are.
  const steps = spellOut(model, bundle).filter(
    (step) => (step.t !== SheetOp.InsertElement && step.t !== SheetOp.DeleteElement) || !indexedListAt(step.path),
  );
  return { steps, names: SheetNames.of(model).names };
}

function nothingOn(model: SpreadsheetModel): AppliedBundle {
  return { model, cmd: { bundle: [] }, rollback: { bundle: [] } };
}

const faultsOf = derived(findFaults);

/** Applies instructions that have waited. Nothing where they no longer fit, or would leave the workbook unsound. */
export function applyKept(host: SheetContext, model: SpreadsheetModel, steps: Steps): AppliedBundle | undefined {
  const context = new InstructionContext(model, host);
  const finder = new ItemFinder(context);
  try {
    for (const step of steps) for (const fitted of finder.fit(step)) context.add(withFreeName(context.model, fitted));
  } catch {
    return undefined;
  }
  const applied = context.finish() ?? nothingOn(model);
  const known = faultsOf(model);
  return [...faultsOf(applied.model)].some((fault) => !known.has(fault)) ? undefined : applied;
}
