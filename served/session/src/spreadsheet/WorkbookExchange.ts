import { appStore, DeadlockReason, runInSlices } from "@zorvy/editor-shared";
import { type AppliedBundle, applyBundle, type EditInstruction, isEditInstruction } from "@zorvy/instructions";
import { type IncomingEdit, NumberedExchange, type OfflineQueue } from "@zorvy/session-client";
import { type EditLog, editsIn, type Followed, type MadeAgain, OwnEdit, reasonOf } from "@zorvy/shared-workbook";
import { commandManager, othersEdits, sheetContext } from "@zorvy/spreadsheet-editor/shared";
import { runToEnd, type Task, unwrap } from "@zorvy/utils";
import { derived, type SpreadsheetModel, UnsoundValueError } from "@zorvy/workbook";
import { offerLostText } from "../offline/offerLostText.ts";
import type { ImportedRanges } from "./ImportedRanges.ts";
import { isSoundStep } from "./isSoundStep.ts";
import { type SharedChange, SharedCommandManager } from "./SharedCommandManager.ts";
import { writtenText } from "./writtenText.ts";

type Bundle = readonly EditInstruction[];

/** What can be kept in the browser's storage, which takes only plain values. */
const asJson = derived((bundle: Bundle): unknown => JSON.parse(JSON.stringify(bundle)));
const editsOf = derived(editsIn);

/** A workbook with the edits that have led to it. */
interface Edited {
  readonly model: SpreadsheetModel;
  readonly log: EditLog;
}

interface Step extends AppliedBundle {
  readonly before: Edited;
  readonly after: Edited;
}

interface OwnEdits {
  /** The workbook that the first of them was made for. */
  readonly before: Edited;
  /** The workbook with all of them. */
  readonly after: SpreadsheetModel;
  readonly edits: readonly OwnEdit[];
  /**
   * What of them is in the page's workbook. Those that the server turns out to have are no longer among the `edits`.
   */
  readonly applied: readonly OwnEdit[];
}

/** What others' bundles and own edits behind these make of the workbook that the server knows. */
interface Joined {
  readonly path: readonly AppliedBundle[];
  /** The workbook without own edits. */
  readonly below: Edited;
  readonly theirs: Followed;
}

/**
 * Exchanges the edits of the page's workbook with the others of its session. No edit changes a workbook that was there
 * before, so the one that the server knows is still at hand when others turn out to have been faster.
 */
export class WorkbookExchange extends NumberedExchange<OwnEdits> {
  readonly #manager = commandManager.as(SharedCommandManager);
  /** What opening the workbook has calculated. Others do that themselves, so it waits for this user's first edit. */
  #unasked: OwnEdits | undefined;
  #hasEdited = false;
  // Worked out in slices, before all of it is needed at once.
  readonly #applied = new WeakMap<Bundle, Step>();
  readonly #made = new WeakMap<OwnEdit, MadeAgain & Step>();
  readonly #getImportedRanges: () => ImportedRanges | undefined;

  /** `onChange` is told whenever there is more to send. */
  constructor(onChange: () => void, getImportedRanges: () => ImportedRanges | undefined = () => undefined) {
    super();
    this.#getImportedRanges = getImportedRanges;
    this.runInDestroyScope(() =>
      commandManager.emitter.subscribe("afterModelChange", (change) => {
        if (change.origin === "remote") return;
        this.#follow(change as SharedChange);
        onChange();
      }),
    );
    this.runInDestroyScope(() => othersEdits.lostStep((typed) => offerLostText(typed)));
  }

  /** Documents that are edited in another way send events, and later versions of this program other instructions. */
  isValidBundle({ bundle }: IncomingEdit): boolean {
    return bundle.every(isEditInstruction);
  }

  /** With each edit apart: one that becomes impossible takes no others along. */
  override captureQueue(): OfflineQueue {
    return super
      .captureQueue()
      .map(([id, edits]) => [id, edits.map((edit) => asJson((edit as OwnEdit).applied.cmd.bundle))]);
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
    const rangeBundles = this.#getImportedRanges()?.bundlesFor(transmissionId, { before: before.model, model: after });
    return { bundle: edits.flatMap(({ applied }) => applied.cmd.bundle), rangeBundles };
  }

  protected override sizeOf({ edits }: OwnEdits): number {
    return edits.reduce((size, { applied }) => size + applied.cmd.bundle.length, 0);
  }

  textOf(queue: OfflineQueue): string {
    return writtenText(queue.flatMap(([, edits]) => edits.flat()) as EditInstruction[], commandManager.model);
  }

  protected override join({ before, edits }: OwnEdits, next: OwnEdits): OwnEdits {
    return ownEdits(before, next.after, [...edits, ...next.edits]);
  }

  protected override rebase(foreign: readonly Bundle[], own: readonly OwnEdits[]): readonly OwnEdits[] {
    return this.#makeAgain(foreign, own, this.#unasked !== undefined || own.length > 0);
  }

  protected override restoreBelow(
    queue: readonly (readonly Bundle[])[],
    own: readonly OwnEdits[],
  ): readonly OwnEdits[] {
    this.#hasEdited = true;
    let now = this.#confirmed;
    const restored = queue.map((bundles) => {
      const before = now;
      const edits = bundles.map((bundle) => {
        const applied = this.#apply(bundle, now);
        const edit = new OwnEdit(now.model, applied);
        now = applied.after;
        return edit;
      });
      return ownEdits(before, now.model, edits);
    });
    return [...restored, ...this.#makeAgain(queue.flat(), own, true)];
  }

  #follow({ origin, before, model, own: { edit, logBefore } }: SharedChange): void {
    this.#hasEdited ||= origin !== "calculation";
    const own = ownEdits({ model: before, log: logBefore }, model, [edit]);
    const all = this.#unasked ? this.join(this.#unasked, own) : own;
    this.#unasked = this.#hasEdited ? undefined : all;
    if (this.#hasEdited) this.add(all);
  }

  /** The workbook as the server knows it. */
  get #confirmed(): Edited {
    const { model, log } = this.#manager;
    return (this.#unasked ?? this.own[0])?.before ?? { model, log };
  }

  /** A second attempt would fail again, or apply once more what is in the workbook already. */
  *#receiveOrStop(edits: readonly IncomingEdit[], onApplied: () => void): Task<void> {
    try {
      yield* this.#join(
        edits.map(({ bundle }) => bundle as Bundle),
        this.own,
      );
      super.receiveBundles(edits, onApplied);
    } catch (error) {
      appStore.enterDeadlocked(DeadlockReason.INCONSISTENCY);
      throw error;
    }
  }

  #apply(bundle: Bundle, before: Edited): Step {
    let known = this.#applied.get(bundle);
    if (!isMadeFor(known, before)) {
      const { model, log } = before;
      // Every copy leaves out what is unsound, so that they stay equal. What only doesn't fit tells that they no longer
      // are, unless the workbook has just come from the server: then nobody could open it again.
      const outcome = bundle.every(isSoundStep) ? applyBundle(model, { bundle }) : undefined;
      const isLeftOut =
        !outcome?.ok && (!appStore.isDocumentLoaded || !outcome || outcome.error instanceof UnsoundValueError);
      const applied = isLeftOut ? nothing(model) : unwrap(outcome!, (error) => error);
      const newLog = log.follow(sheetContext, model, applied);
      this.#applied.set(bundle, (known = { ...applied, before, after: { model: applied.model, log: newLog } }));
    }
    return known;
  }

  /** Applies the bundles of others to the workbook that the server knows, and then this page's edits again. */
  *#join(others: readonly Bundle[], own: readonly OwnEdits[]): Task<Joined> {
    const path: AppliedBundle[] = [];
    let now = this.#confirmed;
    let reason = reasonOf(now.model, []);
    for (const bundle of others.flatMap(editsOf)) {
      const applied = this.#apply(bundle, now);
      const { steps } = reasonOf(now.model, applied.cmd.bundle);
      reason = { ...reason, steps: [...reason.steps, ...steps] };
      path.push(applied);
      now = applied.after;
      yield;
    }
    const below = now;
    const again = new Map<OwnEdit, MadeAgain>();
    for (const edit of own.flatMap(({ edits }) => edits)) {
      let made = this.#made.get(edit);
      if (!isMadeFor(made, now)) {
        const next = edit.makeAgain(sheetContext, now.model, now.log, reason);
        this.#made.set(edit, (made = { ...next, before: now, after: next }));
      }
      again.set(edit, made);
      path.push(made);
      reason = made.behind;
      now = made.after;
      yield;
    }
    return { path, below, theirs: { ...reason, log: now.log, again } };
  }

  /** Goes back to the workbook that the server knows, and on from there with the edits of others. */
  #makeAgain(others: readonly Bundle[], own: readonly OwnEdits[], isOurs: boolean): readonly OwnEdits[] {
    const back = (this.#unasked ? [this.#unasked, ...own] : own)
      .flatMap(({ applied }) => applied)
      .toReversed()
      .map(({ applied }) => ({ ...applied, cmd: applied.rollback, rollback: applied.cmd }));
    const { path, below, theirs } = runToEnd(this.#join(others, own));
    this.#unasked = undefined;
    const { model } = commandManager;
    const textIn = ({ cmd }: AppliedBundle) => writtenText(cmd.bundle, model);
    // Others have left no place for them.
    const lost = [...theirs.again].flatMap(([edit, made]) =>
      edit.mark.takesBack || textIn(made) ? [] : textIn(edit.applied) || [],
    );
    this.#manager.follow(inOne([...back, ...path], path.at(-1)?.model ?? below.model), theirs, isOurs);
    if (lost.length) offerLostText(lost.join("\n"));
    let before = below;
    return own.map(({ edits }) => {
      const after = edits.length ? theirs.again.get(edits.at(-1)!)! : before;
      const left = edits.filter(({ applied }) => applied.cmd.bundle.length);
      const made = ownEdits(before, after.model, left);
      before = after;
      return made;
    });
  }
}

function isMadeFor<Known extends Step>(known: Known | undefined, { model, log }: Edited): known is Known {
  return known?.before.model === model && known.before.log === log;
}

function ownEdits(before: Edited, after: SpreadsheetModel, edits: readonly OwnEdit[]): OwnEdits {
  return { before, after, edits, applied: edits };
}

function nothing(model: SpreadsheetModel): AppliedBundle {
  return { model, cmd: { bundle: [] }, rollback: { bundle: [] } };
}

/** All steps of a way as one. */
function inOne(path: readonly AppliedBundle[], model: SpreadsheetModel): AppliedBundle {
  const rollback = path.toReversed().flatMap((step) => step.rollback.bundle);
  return { model, cmd: { bundle: path.flatMap(({ cmd }) => cmd.bundle) }, rollback: { bundle: rollback } };
}
