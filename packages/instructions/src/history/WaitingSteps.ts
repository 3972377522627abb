import type { EditInstruction, Withheld } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { concernsOthers, type Reason, renamingOf } from "../rebasing/Reason.ts";
import { markBehind, rebaseEdits, reversalOf } from "../rebasing/rebaseEdits.ts";
import { doneAgain, isWriting, withGiven } from "./doneAgain.ts";
import { type KeptInstruction, keptFromJson } from "./namedItems.ts";

type Steps = readonly KeptInstruction[];

/** What nobody has taken back before so many others have followed counts as there for good. */
const REMEMBERED = 100;

const DELETING: readonly EditInstruction["t"][] = [SheetOp.DeleteCells, SheetOp.DeleteWorksheet, SheetOp.DeleteElement];

/** An edit that the steps have come behind, and what has to be done if it is taken back. */
interface Meeting {
  readonly reason: Reason;
  readonly hurt: Steps;
  /** Whether it has made all of them impossible. */
  readonly isGivenUp?: boolean;
}

/**
 * Instructions that wait while others edit the workbook. What is taken back of that counts as never done: the steps are again what
 * they would be without it.
 */
export class WaitingSteps {
  /** `met` begins with an edit that has taken something from the steps, which were the `first` ones before. */
  private constructor(
    readonly steps: Steps,
    /** The ids of the edits that they take back, newest first. */
    readonly edits: readonly string[],
    private readonly first: Steps,
    private readonly met: readonly Meeting[],
    private readonly left: readonly Withheld[],
  ) {}

  /** `left` is what they have withheld already. */
  static of(steps: Steps, edits: readonly string[] = [], left: readonly Withheld[] = []): WaitingSteps {
    return new WaitingSteps(steps, edits, steps, [], left);
  }

  /** The same after they were made anew, and so may say more than before. */
  withSteps(steps: Steps): WaitingSteps {
    return new WaitingSteps(steps, this.edits, this.met.length ? this.first : steps, this.met, this.left);
  }

  moveBehind(reason: Reason) {
    const { reason: behind, lost, bundle, isHurt, isGivenUp } = rebaseEdits(this.steps, reason, this.edits);
    const restored = this.#without(reason);
    if (restored) return { waiting: restored, reason: this.#returning(restored, reason, behind, bundle), lost: [] };
    const given = givenTo(this.edits, reason);
    const steps = withGiven(bundle, given, reason);
    const whole = given.length ? { ...behind, bundle: [...behind.bundle, ...given] } : behind;
    const left = this.left.length ? markBehind({ id: "", withheld: this.left }, behind).withheld! : this.left;
    if (!this.met.length && !isHurt && !given.length)
      return { waiting: WaitingSteps.of(steps, this.edits, left), reason: whole, lost };
    const hurt = isGivenUp ? this.#whole : isHurt ? doneAgain(this.steps, reason) : [];
    return { waiting: this.#remember(steps, { reason, hurt, isGivenUp }, left), reason: whole, lost };
  }

  /** The same where the steps have been made anew on top of what others have done. */
  moveOnTop(steps: Steps, reason: Reason): WaitingSteps {
    return this.#without(reason)?.withSteps(steps) ?? this.#remember(steps, { reason, hurt: [] }, this.left);
  }

  /** Whether others have made them impossible. */
  get isGivenUp(): boolean {
    return this.met.some(({ isGivenUp }) => isGivenUp);
  }

  /** All of an edit that is made anew once it is possible again. Nobody would expect that of a deletion, or of undo. */
  get #whole(): Steps {
    return this.edits.length || this.steps.some(({ t }) => DELETING.includes(t)) ? [] : this.steps;
  }

  /** What is left out of the steps because of others, in the workbook that the steps lead to. */
  get withheld(): readonly Withheld[] {
    const since = this.met.findLastIndex(({ isGivenUp }) => isGivenUp);
    const withheld = this.met.flatMap(({ reason, hurt }, at) => {
      if (!hurt.length || !reason.mark || at < since) return [];
      let [back, steps] = [reversalOf(reason.bundle, reason.names), hurt as readonly EditInstruction[]];
      for (const later of this.met.slice(at + 1)) {
        const past = rebaseEdits(back, later.reason);
        [back, steps] = [past.bundle, rebaseEdits(steps, past.reason).bundle];
      }
      return steps.length ? { by: reason.mark.id, back, steps } : [];
    });
    return [...this.left, ...withheld];
  }

  /** An edit as it is behind these steps, which do more again because of it. */
  #returning(restored: WaitingSteps, reason: Reason, behind: Reason, bundle: readonly EditInstruction[]): Reason {
    const structure = restored.steps.filter(changesPlaces);
    if (structure.length === bundle.filter(changesPlaces).length) return behind;
    const back = reversalOf(this.steps, reason.names).filter(changesPlaces);
    return { ...behind, bundle: [...back, ...reason.bundle, ...structure] };
  }

  #remember(steps: Steps, { reason, ...more }: Meeting, left: readonly Withheld[]): WaitingSteps {
    if (this.met.length === REMEMBERED) return WaitingSteps.of(steps, this.edits, left);
    const first = this.met.length ? this.first : this.steps;
    return new WaitingSteps(steps, this.edits, first, [...this.met, { reason: plain(reason), ...more }], left);
  }

  /** The steps without what others' undo has taken back. Nothing if they have met none of that. */
  #without({ mark }: Reason): WaitingSteps | undefined {
    const gone = mark?.takesBack ?? [];
    const isGone = ({ reason }: Meeting) => !!reason.mark && gone.includes(reason.mark.id);
    if (!this.met.some(isGone)) return undefined;
    let waiting = WaitingSteps.of(this.first, this.edits, this.left);
    let back: readonly EditInstruction[] = [];
    for (const meeting of this.met) {
      const past = rebaseEdits(back, meeting.reason);
      if (past.isGivenUp) return undefined;
      const { bundle, names } = past.reason;
      if (isGone(meeting)) back = [...past.bundle, ...reversalOf(bundle, names)];
      else {
        back = past.bundle;
        const whole = { ...past.reason, bundle: [...bundle, ...givenTo(gone, meeting.reason)] };
        waiting = waiting.moveBehind(whole).waiting;
      }
    }
    return waiting;
  }
}

/** Whether other instructions find their places elsewhere behind this one. */
function changesPlaces(step: EditInstruction): boolean {
  return concernsOthers(step) && (!isWriting(step) || !!renamingOf(step));
}

/** Without what it may know of workbooks, which would be kept with it. */
function plain({ bundle, names, mark }: Reason): Reason {
  return { bundle, names, ...(mark && { mark }) };
}

/** What an edit has withheld because of others, and is due now that these are taken back. */
function givenTo(takenBack: readonly string[], { mark }: Reason): KeptInstruction[] {
  const due = mark?.withheld?.filter(({ by }) => takenBack.includes(by)) ?? [];
  return due.flatMap(({ steps }) => steps.map(keptFromJson));
}
