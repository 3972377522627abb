import { runInSlices } from "@zorvy/editor-shared";
import {
  type AppliedBundle,
  applyBundle,
  type EditInstruction,
  type Reason,
  reasonOf,
  UnconfirmedEdit,
} from "@zorvy/instructions";
import { type IncomingEdit, NumberedExchange, type OfflineQueue } from "@zorvy/session-client";
import { type CommittedChange, commandManager } from "@zorvy/spreadsheet-editor/shared";
import { isPlainObject, type Task, unwrap } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { ImportedRanges } from "./ImportedRanges.ts";

type Bundle = readonly EditInstruction[];

interface AppliedBelow {
  readonly before: SpreadsheetModel;
  readonly applied: AppliedBundle;
  readonly reason: Reason;
}

interface OwnEdits {
  /** The workbook that the first of them was made for. */
  readonly before: SpreadsheetModel;
  /** The workbook with all of them. */
  readonly after: SpreadsheetModel;
  readonly edits: readonly UnconfirmedEdit[];
}

/**
 * Exchanges the edits of the page's workbook with the others of its session. No edit changes a workbook that was there before,
 * so the one that the server knows is still at hand when others turn out to have been faster.
 */
export class WorkbookExchange extends NumberedExchange<OwnEdits> {
  /** What opening the workbook has calculated. Others do that themselves, so it waits for this user's first edit. */
  #unasked: OwnEdits | undefined;
  #hasEdited = false;
  /** What bundles of others have made of the workbook that the server knows. */
  readonly #applied = new WeakMap<Bundle, AppliedBelow>();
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
  }

  /** Documents that are edited in another way send events. */
  isValidBundle({ bundle }: IncomingEdit): boolean {
    return bundle.every((step) => isPlainObject(step) && typeof step.t === "string" && Array.isArray(step.path));
  }

  /** With each edit apart: one that becomes impossible takes no others along. */
  override captureQueue(): OfflineQueue {
    return super.captureQueue().map(([id, edits]) => [id, edits.map((edit) => (edit as UnconfirmedEdit).asJson)]);
  }

  /** Only the last step touches what the user sees, so he may go on meanwhile. */
  override receiveBundles(edits: readonly IncomingEdit[]): Promise<void> {
    return runInSlices(this.#receive(edits));
  }

  override confirm(transmissionId: string, bundle: readonly unknown[]): void {
    super.confirm(transmissionId, bundle);
    this.#getImportedRanges()?.confirm(transmissionId);
  }

  protected override payloadOf({ before, after, edits }: OwnEdits, transmissionId: string) {
    const rangeBundles = this.#getImportedRanges()?.bundlesFor(transmissionId, { before, model: after });
    return { bundle: edits.flatMap(({ bundle }) => bundle), rangeBundles };
  }

  protected override sizeOf({ edits }: OwnEdits): number {
    return edits.reduce((size, { bundle }) => size + bundle.length, 0);
  }

  protected override join({ before, edits }: OwnEdits, next: OwnEdits): OwnEdits {
    return { before, after: next.after, edits: [...edits, ...next.edits] };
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
      return { before, after: model, edits: steps.map((step) => new UnconfirmedEdit(step.before, step.applied)) };
    });
    return [...restored, ...behind];
  }

  #follow(change: CommittedChange): void {
    this.#hasEdited ||= change.recursionIndex === undefined;
    const own = { before: change.before, after: change.model, edits: [new UnconfirmedEdit(change.before, change)] };
    const all = this.#unasked ? this.join(this.#unasked, own) : own;
    this.#unasked = this.#hasEdited ? undefined : all;
    if (this.#hasEdited) this.add(all);
  }

  /** The workbook as the server knows it. */
  get #confirmed(): SpreadsheetModel {
    return (this.#unasked ?? this.own[0])?.before ?? commandManager.model;
  }

  *#receive(edits: readonly IncomingEdit[]): Task<void> {
    let model = this.#confirmed;
    for (const { bundle } of edits) {
      model = this.#apply(bundle as Bundle, model).applied.model;
      yield;
    }
    super.receiveBundles(edits);
  }

  #apply(bundle: Bundle, before: SpreadsheetModel): AppliedBelow {
    let known = this.#applied.get(bundle);
    if (known?.before !== before) {
      const applied = unwrap(applyBundle(before, { bundle }), (error) => error);
      known = { before, applied, reason: reasonOf(before, { bundle }) };
      this.#applied.set(bundle, known);
    }
    return known;
  }

  /** Goes back to the workbook that the server knows, applies the bundles of others to that, and then this page's edits again. */
  #makeAgain(others: readonly Bundle[], own: readonly OwnEdits[], isOurs: boolean) {
    const gone = this.#unasked ? [this.#unasked, ...own] : own;
    const taken = gone.flatMap(({ edits }) => edits).reverse();
    const steps = taken.map(({ bundle, rollback }) => [rollback, bundle]);
    let model = this.#confirmed;
    const take = (applied: AppliedBundle) => {
      steps.push([applied.cmd.bundle, applied.rollback.bundle]);
      model = applied.model;
    };
    const below = others.map((bundle) => {
      const step = this.#apply(bundle, model);
      take(step.applied);
      return step;
    });
    let reasons: readonly Reason[] = below.map(({ reason }) => reason);
    const behind = own.map(({ edits }) => {
      const before = model;
      const made = edits.flatMap((old) => {
        const again = old.makeBehind(reasons, model);
        reasons = again.reasons;
        if (!again.applied) return [];
        const edit = new UnconfirmedEdit(model, again.applied);
        take(again.applied);
        return edit;
      });
      return { before, after: model, edits: made };
    });
    const cmd = { bundle: steps.flatMap(([forth]) => forth!) };
    const rollback = { bundle: steps.reverse().flatMap(([, back]) => back!) };
    this.#unasked = undefined;
    commandManager.follow({ applied: { model, cmd, rollback }, reasons, isOurs });
    return { below, behind };
  }
}
