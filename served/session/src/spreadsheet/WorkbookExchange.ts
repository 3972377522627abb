import { appStore, DeadlockReason, runInSlices } from "@zorvy/editor-shared";
import { type AppliedBundle, applyBundle, type EditInstruction, isEditInstruction } from "@zorvy/instructions";
import { type IncomingEdit, NumberedExchange, type OfflineQueue } from "@zorvy/session-client";
import {
  type EditLog,
  editsIn,
  OwnEdit,
  type RebasedEdit,
  type RebasedHistory,
  remoteChangesOf,
} from "@zorvy/shared-workbook";
import { commandManager, remoteEdits, sheetContext } from "@zorvy/spreadsheet-editor/shared";
import { runToEnd, type Task, unwrap } from "@zorvy/utils";
import { InvalidValueError, memoizeByObject, type SpreadsheetModel } from "@zorvy/workbook";
import { offerLostText } from "../offline/offerLostText.ts";
import { collectWrittenText } from "./collectWrittenText.ts";
import type { ImportedRanges } from "./ImportedRanges.ts";
import { isWellFormedStep } from "./isWellFormedStep.ts";
import { type SharedChange, SharedCommandManager } from "./SharedCommandManager.ts";

type Bundle = readonly EditInstruction[];

/** The browser's storage only accepts plain values. */
const asJson = memoizeByObject((bundle: Bundle): unknown => JSON.parse(JSON.stringify(bundle)));
const editsOf = memoizeByObject(editsIn);

/** A workbook with the log of its edits. */
interface Edited {
  readonly model: SpreadsheetModel;
  readonly log: EditLog;
}

interface Step extends AppliedBundle {
  readonly before: Edited;
  readonly after: Edited;
}

interface OwnEdits {
  /** The workbook before the first of the edits. */
  readonly before: Edited;
  readonly after: SpreadsheetModel;
  readonly edits: readonly OwnEdit[];
  /**
   * The edits that the workbook in this web page includes. An edit that the server turns out to have already is removed
   * from `edits`, but not from here.
   */
  readonly applied: readonly OwnEdit[];
}

/** The result of applying other users' bundles and then this user's edits to the last confirmed workbook. */
interface Joined {
  readonly path: readonly AppliedBundle[];
  /** The workbook without this user's unconfirmed edits. */
  readonly below: Edited;
  readonly theirs: RebasedHistory;
}

/**
 * Exchanges the edits of the workbook with the other users of the session. Edits never modify an existing workbook, so
 * the last confirmed one is still available when the edits of other users arrive first.
 */
export class WorkbookExchange extends NumberedExchange<OwnEdits> {
  readonly #manager = commandManager.as(SharedCommandManager);
  /**
   * The results that were calculated when the workbook was opened. Other users calculate them as well, so they are sent
   * only with this user's first edit.
   */
  #unasked: OwnEdits | undefined;
  #hasEdited = false;
  // Caches that are filled in slices, before all of the results are needed at once.
  readonly #applied = new WeakMap<Bundle, Step>();
  readonly #made = new WeakMap<OwnEdit, RebasedEdit & Step>();
  readonly #getImportedRanges: () => ImportedRanges | undefined;

  /** `onChange` is called whenever there are more edits to send. */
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
    this.runInDestroyScope(() => remoteEdits.targetLost((typed) => offerLostText(typed)));
  }

  /** Rejects the events of documents with another history, and unknown instructions of later versions. */
  isValidBundle({ bundle }: IncomingEdit): boolean {
    return bundle.every(isEditInstruction);
  }

  /** Stores each edit separately, so that one that can't be restored doesn't affect the others. */
  override captureQueue(): OfflineQueue {
    return super
      .captureQueue()
      .map(([id, edits]) => [id, edits.map((edit) => asJson((edit as OwnEdit).applied.cmd.bundle))]);
  }

  /**
   * Merges the bundles in slices, so that the user can continue to work. Only the last step changes the visible
   * workbook.
   */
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
    return collectWrittenText(queue.flatMap(([, edits]) => edits.flat()) as EditInstruction[], commandManager.model);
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

  /** The last workbook that the server has confirmed. */
  get #confirmed(): Edited {
    const { model, log } = this.#manager;
    return (this.#unasked ?? this.own[0])?.before ?? { model, log };
  }

  /** An error stops the exchange, because a retry would fail again or apply edits twice. */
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
      // All copies of the workbook skip malformed bundles, and so stay equal. A valid bundle that doesn't fit shows
      // that the copies differ, which is an error. It is skipped only while the workbook is opened, because otherwise
      // the workbook could never be opened again.
      const outcome = bundle.every(isWellFormedStep) ? applyBundle(model, { bundle }) : undefined;
      const isLeftOut =
        !outcome?.ok && (!appStore.isDocumentLoaded || !outcome || outcome.error instanceof InvalidValueError);
      const applied = isLeftOut ? emptyChange(model) : unwrap(outcome!, (error) => error);
      const newLog = log.follow(sheetContext, model, applied);
      this.#applied.set(bundle, (known = { ...applied, before, after: { model: applied.model, log: newLog } }));
    }
    return known;
  }

  /** Applies other users' bundles to the last confirmed workbook, and then this user's edits again. */
  *#join(others: readonly Bundle[], own: readonly OwnEdits[]): Task<Joined> {
    const path: AppliedBundle[] = [];
    let now = this.#confirmed;
    let reason = remoteChangesOf(now.model, []);
    for (const bundle of others.flatMap(editsOf)) {
      const applied = this.#apply(bundle, now);
      const { steps } = remoteChangesOf(now.model, applied.cmd.bundle);
      reason = { ...reason, steps: [...reason.steps, ...steps] };
      path.push(applied);
      now = applied.after;
      yield;
    }
    const below = now;
    const again = new Map<OwnEdit, RebasedEdit>();
    for (const edit of own.flatMap(({ edits }) => edits)) {
      let made = this.#made.get(edit);
      if (!isMadeFor(made, now)) {
        const next = edit.rebase(sheetContext, now.model, now.log, reason);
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

  /** Reverts to the last confirmed workbook, then applies the edits of other users and this user's edits after them. */
  #makeAgain(others: readonly Bundle[], own: readonly OwnEdits[], isOurs: boolean): readonly OwnEdits[] {
    const back = (this.#unasked ? [this.#unasked, ...own] : own)
      .flatMap(({ applied }) => applied)
      .toReversed()
      .map(({ applied }) => ({ ...applied, cmd: applied.rollback, rollback: applied.cmd }));
    const { path, below, theirs } = runToEnd(this.#join(others, own));
    this.#unasked = undefined;
    const { model } = commandManager;
    const textIn = ({ cmd }: AppliedBundle) => collectWrittenText(cmd.bundle, model);
    // The text of edits that can't be applied after those of other users.
    const lost = [...theirs.again].flatMap(([edit, made]) =>
      edit.mark.takesBack || textIn(made) ? [] : textIn(edit.applied) || [],
    );
    this.#manager.follow(combineSteps([...back, ...path], path.at(-1)?.model ?? below.model), theirs, isOurs);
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

function emptyChange(model: SpreadsheetModel): AppliedBundle {
  return { model, cmd: { bundle: [] }, rollback: { bundle: [] } };
}

/** Combines several steps into one. */
function combineSteps(path: readonly AppliedBundle[], model: SpreadsheetModel): AppliedBundle {
  const rollback = path.toReversed().flatMap((step) => step.rollback.bundle);
  return { model, cmd: { bundle: path.flatMap(({ cmd }) => cmd.bundle) }, rollback: { bundle: rollback } };
}
