import { toastStore } from "@zorvy/design-system/core";
import { appStore, DeadlockReason, runInSlices } from "@zorvy/editor-shared";
import type { EditSummary } from "@zorvy/instructions";
import { type AppliedBundle, applyBundle, type EditInstruction, isEditInstruction, SheetOp } from "@zorvy/instructions";
import { type IncomingEdit, NumberedExchange, type OfflineQueue } from "@zorvy/session-client";
import {
  editsIn,
  type FormerStates,
  isReplacedBy,
  type PathStep,
  type Reason,
  type RefusedEdit,
  reasonOf,
  summarizeEdit,
  UnconfirmedEdit,
} from "@zorvy/shared-workbook";
import { type CommittedChange, commandManager, othersEdits, sheetsStore } from "@zorvy/spreadsheet-editor/shared";
import { isEqual, type Task, unwrap } from "@zorvy/utils";
import { type SpreadsheetModel, UnsoundValueError } from "@zorvy/workbook";
import { offerLostText } from "../offline/offerLostText.ts";
import { tellOfVainStep } from "../offline/tellOfVainStep.ts";
import type { ImportedRanges } from "./ImportedRanges.ts";
import { isSoundStep } from "./isSoundStep.ts";
import { doAgainHere, filterAgainHere, mendWorkbookHere } from "./mending.ts";
import { ReplacedTexts, type Taken, takenBackBy, textOfTaken } from "./ReplacedTexts.ts";
import { SharedCommandManager } from "./SharedCommandManager.ts";
import { StandingTexts } from "./StandingTexts.ts";
import { closeDoneTwice, tellOfHeldStep } from "./tellOfHeldStep.ts";
import { tellOfNewNames } from "./tellOfNewNames.ts";
import { repliesToNothing, writesSame, writtenText } from "./writtenText.ts";

type Bundle = readonly EditInstruction[];

/** Stands for an edit that nobody can take back. */
const FOR_GOOD = "";

/** A bundle of others on the workbook that the server knows. */
interface AppliedBelow {
  readonly before: SpreadsheetModel;
  /** What it says, without the edits that no workbook can take. */
  readonly bundle: Bundle;
  readonly applied: AppliedBundle;
  /** The edits in it. */
  readonly path: readonly PathStep[];
  /** What this and those right before it have done. */
  readonly reasons: readonly Reason[];
  /** What it replaces that this page's user has written. */
  readonly taken: readonly Taken[];
}

/** What has become of an own edit behind the bundles of others. */
interface MadeAgain {
  readonly old: UnconfirmedEdit;
  readonly before: SpreadsheetModel;
  /** What others have done in front of it. */
  readonly inFront: readonly Reason[];
  readonly applied: AppliedBundle | undefined;
  readonly edit: UnconfirmedEdit | undefined;
  readonly reasons: readonly Reason[];
  readonly refused: RefusedEdit | undefined;
  readonly lost: Bundle;
  readonly replaced?: RefusedEdit | undefined;
}

/** Text that others have left no place for, or replaced. */
interface Loss {
  readonly text: string;
  /** The edit that it was, if nothing has come of that. */
  readonly edits: readonly EditSummary[];
  /** The ids of the others' edits that have to be taken back for it to return. */
  readonly causes: Set<string>;
}

interface FoundLoss extends Pick<Loss, "text" | "causes"> {
  /** The edit of which nothing has come. */
  readonly refused?: RefusedEdit | undefined;
  /** What says where the text belongs. */
  readonly typed?: RefusedEdit | undefined;
}

interface OwnEdits {
  /** The workbook that the first of them was made for. */
  readonly before: SpreadsheetModel;
  /** The workbook with all of them. */
  readonly after: SpreadsheetModel;
  readonly edits: readonly UnconfirmedEdit[];
  /** What of them is in the page's workbook. Those that the server turns out to have are no longer among the `edits`. */
  readonly applied: readonly UnconfirmedEdit[];
}

/**
 * Exchanges the edits of the page's workbook with the others of its session. No edit changes a workbook that was there before,
 * so the one that the server knows is still at hand when others turn out to have been faster.
 */
export class WorkbookExchange extends NumberedExchange<OwnEdits> {
  readonly #manager = commandManager.as(SharedCommandManager);
  /** What opening the workbook has calculated. Others do that themselves, so it waits for this user's first edit. */
  #unasked: OwnEdits | undefined;
  #hasEdited = false;
  // Worked out in slices, before all of it is needed at once.
  readonly #applied = new WeakMap<Bundle, AppliedBelow>();
  readonly #made = new WeakMap<UnconfirmedEdit, MadeAgain>();
  /** What the user is offered, in one notice until he has dealt with it. */
  #losses: readonly Loss[] = [];
  #notice: string | undefined;
  readonly #replaced = new ReplacedTexts();
  readonly #getImportedRanges: () => ImportedRanges | undefined;

  /** `onChange` is told whenever there is more to send. */
  constructor(onChange: () => void, getImportedRanges: () => ImportedRanges | undefined = () => undefined) {
    super();
    this.#getImportedRanges = getImportedRanges;
    this.runInDestroyScope(() =>
      commandManager.emitter.subscribe("afterModelChange", (change) => {
        if (change.origin === "remote") return;
        this.#follow(change);
        onChange();
      }),
    );
    this.runInDestroyScope(() =>
      othersEdits.lostStep(({ edit, typed = "" }) => offerLostText(typed, { edits: [edit] })),
    );
    this.runInDestroyScope(() => this.#manager.heldStep(tellOfHeldStep));
    this.runInDestroyScope(() => this.#manager.vainStep((way) => tellOfVainStep(way, commandManager)));
  }

  /** Documents that are edited in another way send events, and later versions of this program other instructions. */
  isValidBundle({ bundle }: IncomingEdit): boolean {
    return bundle.every(isEditInstruction);
  }

  /** With each edit apart: one that becomes impossible takes no others along. */
  override captureQueue(): OfflineQueue {
    return super
      .captureQueue()
      .map(([id, edits]) => [id, edits.map((edit) => this.#replaced.toKeep(edit as UnconfirmedEdit))]);
  }

  /** Only the last step touches what the user sees, so he may go on meanwhile. */
  override receiveBundles(edits: readonly IncomingEdit[], onApplied: () => void): Promise<void> {
    return runInSlices(this.#receiveOrStop(edits, onApplied));
  }

  override confirm(transmissionId: string, bundle: readonly unknown[]): void {
    super.confirm(transmissionId, bundle);
    this.#getImportedRanges()?.confirm(transmissionId);
  }

  protected override payloadOf({ before, after, edits }: OwnEdits, transmissionId: string) {
    const rangeBundles = this.#getImportedRanges()?.bundlesFor(transmissionId, { before, model: after });
    return { bundle: edits.flatMap((edit) => this.#replaced.toSend(edit)), rangeBundles };
  }

  protected override sizeOf({ edits }: OwnEdits): number {
    return edits.reduce((size, { bundle }) => size + bundle.length, 0);
  }

  textOf(queue: OfflineQueue): string {
    return writtenText(queue.flatMap(([, edits]) => edits.flat()) as EditInstruction[], commandManager.model);
  }

  protected override join({ before, edits }: OwnEdits, next: OwnEdits): OwnEdits {
    return ownEdits(before, next.after, [...edits, ...next.edits]);
  }

  protected override rebase(foreign: readonly Bundle[], own: readonly OwnEdits[]): readonly OwnEdits[] {
    const isOurs = this.#unasked !== undefined || own.length > 0;
    return this.#makeAgain(foreign, own, isOurs).behind;
  }

  protected override restoreBelow(
    queue: readonly (readonly Bundle[])[],
    own: readonly OwnEdits[],
  ): readonly OwnEdits[] {
    this.#hasEdited = true;
    const { below, behind } = this.#makeAgain(queue.flat(), own, true);
    let model = (below[0] ?? behind[0])?.before ?? commandManager.model;
    const restored = queue.map(({ length }) => {
      const steps = below.splice(0, length);
      const before = model;
      model = steps.at(-1)?.applied.model ?? before;
      const edits = steps.map(({ before, applied }) => {
        const edit = new UnconfirmedEdit(before, applied);
        this.#replaced.restore(edit, applied.cmd.bundle);
        return edit;
      });
      return ownEdits(before, model, edits);
    });
    return [...restored, ...behind];
  }

  #follow(change: CommittedChange): void {
    this.#hasEdited ||= change.recursionIndex === undefined;
    const edit = new UnconfirmedEdit(change.before, change);
    this.#replaced.add(edit, change);
    const own = ownEdits(change.before, change.model, [edit]);
    const all = this.#unasked ? this.join(this.#unasked, own) : own;
    this.#unasked = this.#hasEdited ? undefined : all;
    if (this.#hasEdited) this.add(all);
  }

  /** The workbook as the server knows it. */
  get #confirmed(): SpreadsheetModel {
    return (this.#unasked ?? this.own[0])?.before ?? commandManager.model;
  }

  /** A second attempt would fail again, or apply once more what is in the workbook already. */
  *#receiveOrStop(edits: readonly IncomingEdit[], onApplied: () => void): Task<void> {
    try {
      yield* this.#receive(edits, onApplied);
    } catch (error) {
      appStore.enterDeadlocked(DeadlockReason.INCONSISTENCY);
      throw error;
    }
  }

  *#receive(edits: readonly IncomingEdit[], onApplied: () => void): Task<void> {
    let model = this.#confirmed;
    let reasons: readonly Reason[] = [];
    const path: PathStep[] = [];
    for (const { bundle } of edits) {
      const below = this.#apply(bundle as Bundle, model, reasons, !appStore.isDocumentLoaded);
      [model, reasons] = [below.applied.model, below.reasons];
      path.push(...below.path);
      yield;
    }
    const old = this.own.flatMap((own) => own.edits);
    const states = old.length ? this.#manager.statesBehind([...this.#takeBack(this.own), ...path]) : undefined;
    let former: UnconfirmedEdit | undefined;
    for (const edit of old) {
      const made = this.#make(edit, model, reasons, former, states);
      states?.follow(pathOf(made));
      [model, reasons, former] = [made.applied?.model ?? model, made.reasons, made.edit ?? former];
      yield;
    }
    super.receiveBundles(edits, onApplied);
  }

  #apply(bundle: Bundle, before: SpreadsheetModel, former: readonly Reason[], isOpening = false): AppliedBelow {
    let known = this.#applied.get(bundle);
    if (known?.before !== before) {
      let model = before;
      const reasons = [...former];
      const taken: Taken[] = [];
      const sound: Bundle[] = [];
      const steps = editsIn(bundle).flatMap((edit) => {
        // Every copy leaves it out, so that they stay equal. What only doesn't fit tells that they no longer are, unless the
        // workbook has just come from the server: then nobody could open it again.
        if (!edit.every(isSoundStep)) return [];
        const outcome = applyBundle(model, { bundle: edit });
        if (!outcome.ok && (outcome.error instanceof UnsoundValueError || isOpening)) return [];
        const applied = unwrap(outcome, (error) => error);
        taken.push(...this.#replaced.takenBy(edit, model));
        reasons.push(reasonOf(model, { bundle: edit }));
        sound.push(edit);
        model = applied.model;
        return { ...applied, mark: edit[0]?.mark };
      });
      known = { before, bundle: sound.flat(), applied: appliedIn(steps, model), path: steps, reasons, taken };
      this.#applied.set(bundle, known);
    }
    return known;
  }

  /** `former` is the own edit that was made again in front of this one. */
  #make(
    old: UnconfirmedEdit,
    before: SpreadsheetModel,
    others: readonly Reason[],
    former: UnconfirmedEdit | undefined,
    states: FormerStates | undefined,
  ): MadeAgain {
    let known = this.#made.get(old);
    if (known?.before !== before) {
      const made = old.makeBehind(others, before, doAgainHere, filterAgainHere, mendWorkbookHere, states);
      this.#replaced.follow(old, made, before, others, former);
      known = { ...made, old, before, inFront: others };
      this.#made.set(old, known);
    }
    return known;
  }

  /** What takes own edits away for others' to come below them. */
  #takeBack(own: readonly OwnEdits[]): PathStep[] {
    const gone = this.#unasked ? [this.#unasked, ...own] : own;
    return gone.flatMap(({ applied }) => applied.map((edit) => edit.asTakenBack)).reverse();
  }

  /** Goes back to the workbook that the server knows, applies the bundles of others to that, and then this page's edits again. */
  #makeAgain(others: readonly Bundle[], own: readonly OwnEdits[], isOurs: boolean) {
    const path = this.#takeBack(own);
    let model = this.#confirmed;
    let reasons: readonly Reason[] = [];
    const below = others.map((bundle) => {
      const step = this.#apply(bundle, model, reasons);
      reasons = step.reasons;
      path.push(...step.path);
      ({ model } = step.applied);
      return step;
    });
    const states = own.length ? this.#manager.statesBehind(path) : undefined;
    const again: MadeAgain[] = [];
    let former: UnconfirmedEdit | undefined;
    const behind = own.map(({ edits }) => {
      const before = model;
      const made = edits.flatMap((old) => {
        const made = this.#make(old, model, reasons, former, states);
        again.push(made);
        reasons = made.reasons;
        former = made.edit ?? former;
        path.push(...pathOf(made));
        states?.follow(pathOf(made));
        model = made.applied?.model ?? model;
        return made.edit ?? [];
      });
      return ownEdits(before, model, made);
    });
    this.#unasked = undefined;
    const sound = below.map(({ bundle }) => bundle);
    const losses = this.#findLosses(sound, below, again);
    this.#manager.follow({ applied: appliedIn(path, model), path, reasons, isOurs });
    if (takenBackIn(sound).length) closeDoneTwice();
    for (const { old, edit } of again) if (edit) tellOfNewNames(old.bundle, edit.bundle);
    // What others have done leaves no place for them.
    const told = losses.map(({ refused, typed, ...loss }) => {
      const edit = refused ?? typed;
      return { ...loss, edits: edit ? [summarizeHere(edit)] : [] };
    });
    const edits = told.flatMap((loss) => (loss.text ? [] : loss.edits));
    if (edits.length) offerLostText("", { edits });
    this.#offer(
      takenBackIn(sound),
      told.filter(({ text }) => text),
    );
    return { below, behind };
  }

  /** What others' edits have made impossible, left no place for, or replaced. */
  #findLosses(others: readonly Bundle[], below: readonly AppliedBelow[], own: readonly MadeAgain[]) {
    const all = others.flat();
    const theirs = others.flatMap(editsIn);
    const takenBack = takenBackIn(others);
    const losses: FoundLoss[] = [];
    const ownFrom = (at: number) => own.slice(at).flatMap(({ applied }) => applied?.cmd.bundle ?? []);
    const { model } = commandManager;
    const edits = own.map(({ old }) => old);
    const standing = new StandingTexts(edits, model);
    const undone = takenBackBy(edits.map(({ bundle }) => ({ mark: bundle[0]?.mark })));
    // What the server has had already was written first.
    for (const taken of below.flatMap((step) => step.taken)) {
      const id = taken.taker.mark!.id;
      const text = takenBack.includes(id) ? "" : textOfTaken(taken, all, own);
      if (!text) continue;
      const later = all.slice(all.indexOf(taken.taker));
      const replaced = { t: SheetOp.UpdateCells, path: taken.path, rows: [] };
      const typed = { way: "new", steps: [replaced], names: [], since: [...later, ...ownFrom(0)] } as const;
      losses.push({ text, causes: new Set([id]), typed });
    }
    for (const [at, { old, edit, applied, lost, replaced, inFront, ...made }] of own.entries()) {
      if (undone.has(old.bundle[0]?.mark?.id ?? "")) continue;
      if (lost.length && theirs.some((other) => writesSame(lost, other, model))) continue;
      // The texts of lost cells are named by the numbers that they got with the edit.
      const strings = old.bundle.filter(({ path }) => path[0] === "sst");
      const unseen = lost.length && applied ? repliesToNothing(applied.cmd.bundle, applied.model) : [];
      const text = writtenText([...strings, ...standing.within(old, lost), ...unseen], model, old.bundle);
      const isCalculation = old.bundle.every((step) => step.t === SheetOp.UpdateCells && step.sideEffect);
      const withheld = edit?.bundle[0]?.mark?.withheld?.map(({ by }) => by);
      // Words that are offered say by themselves what is missing.
      const missing = text || !replaced ? [] : standing.within(old, replaced.steps);
      const refused = made.refused ?? (missing.length ? { ...replaced!, steps: missing } : undefined);
      losses.push({
        text,
        causes: new Set(withheld ?? [FOR_GOOD]),
        refused: refused && !isCalculation ? { ...refused, since: [...refused.since, ...ownFrom(at + 1)] } : undefined,
        typed: text ? typedIn(old.bundle, [...inFront.flatMap(({ bundle }) => bundle), ...ownFrom(at + 1)]) : undefined,
      });
    }
    // What he has said or taken back himself since then has been looked at already.
    const said = edits.flatMap(({ bundle }) => bundle);
    for (const bundle of theirs) {
      const id = bundle[0]?.mark?.id ?? "";
      const removed = takenBack.includes(id) ? [] : this.#replaced.removedBy(bundle);
      const steps = removed.filter((step) => !said.some((other) => isReplacedBy(step, other)));
      const since = [...all.slice(all.indexOf(bundle[0]!)), ...ownFrom(0)];
      if (steps.length)
        losses.push({ text: "", causes: new Set([id]), refused: { way: "new", steps, names: [], since } });
    }
    return losses;
  }

  /** Offers what is lost now, too. Nobody has to copy what is in the workbook again. */
  #offer(takenBack: readonly string[], lost: readonly Loss[]): void {
    const offered = this.#notice && toastStore.has(this.#notice) ? this.#losses : [];
    const staying = offered.filter(({ causes }) => {
      for (const id of takenBack) causes.delete(id);
      return causes.size > 0;
    });
    this.#losses = [...staying, ...lost];
    if (this.#losses.length === offered.length && !lost.length) return;
    const id = offered.length ? this.#notice : undefined;
    const text = this.#losses.reduce((all, loss, at) => all + separatorOf(this.#losses[at - 1], loss) + loss.text, "");
    const edits = this.#losses.every((loss) => loss.edits.length) ? this.#losses.flatMap((loss) => loss.edits) : [];
    if (text) this.#notice = offerLostText(text, { edits, id });
    else if (id) toastStore.close(id);
  }
}

/** Names the sheet of cells, too, unless the user is there. */
function summarizeHere(edit: RefusedEdit): EditSummary {
  const summary = summarizeEdit(edit, commandManager.model);
  const [sheet = -1] = summary.range ?? [];
  const name = sheet === sheetsStore.activeSheetIndex ? undefined : sheetsStore.sheets[sheet]?.name;
  return name === undefined ? summary : { ...summary, name };
}

/** What was typed into one cell beside the other can be pasted like that. */
function separatorOf(former: Loss | undefined, loss: Loss): string {
  if (!former) return "";
  const [left, right] = [former, loss].map(({ edits }) => (edits.length === 1 ? edits[0]!.range : undefined));
  const isBeside = left && isEqual(right, [left[0], left[3], left[4] + 1, left[3], left[4] + 1]);
  return isBeside ? "\t" : "\n";
}

/** Nothing unless these steps write a single cell. Of others, only some may have been lost. */
function typedIn(bundle: Bundle, since: Bundle): RefusedEdit | undefined {
  const written = bundle.filter((step) => step.t === SheetOp.UpdateCells && !step.sideEffect);
  const [, top, left, bottom, right] = written.length === 1 ? written[0]!.path : [];
  return top === bottom && left === right && top !== undefined
    ? { way: "new", steps: written, names: [], since }
    : undefined;
}

function takenBackIn(others: readonly Bundle[]): readonly string[] {
  return others.flat().flatMap(({ mark }) => mark?.takesBack ?? []);
}

function pathOf({ applied, edit }: MadeAgain): readonly PathStep[] {
  return applied ? [{ ...applied, mark: edit?.bundle[0]?.mark }] : [];
}

/** All steps of a way as one bundle. */
function appliedIn(path: readonly PathStep[], model: SpreadsheetModel): AppliedBundle {
  const rollback = path.toReversed().flatMap((step) => step.rollback.bundle);
  return { model, cmd: { bundle: path.flatMap(({ cmd }) => cmd.bundle) }, rollback: { bundle: rollback } };
}

function ownEdits(before: SpreadsheetModel, after: SpreadsheetModel, edits: readonly UnconfirmedEdit[]): OwnEdits {
  return { before, after, edits, applied: edits };
}
