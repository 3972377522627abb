import {
  type AppliedBundle,
  applyBundle,
  type EditInstruction,
  type Reason,
  reasonOf,
  UnconfirmedEdit,
} from "@zorvy/instructions";
import { type IncomingEdit, NumberedExchange, type OfflineQueue, type Transmission } from "@zorvy/session-client";
import { type CommittedChange, commandManager } from "@zorvy/spreadsheet-editor/shared";
import { isPlainObject, unwrap } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";

type Bundle = readonly EditInstruction[];

interface OwnEdits {
  /** The workbook that the first of them was made for. */
  readonly before: SpreadsheetModel;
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

  /** `onChange` is told whenever there is more to send. */
  constructor(onChange: () => void) {
    super();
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

  override takeTransmission(): Transmission | undefined {
    const next = super.takeTransmission();
    return next && { ...next, bundle: (next.bundle as readonly UnconfirmedEdit[]).flatMap(({ bundle }) => bundle) };
  }

  /** With each edit apart: one that becomes impossible takes no others along. */
  override captureQueue(): OfflineQueue {
    return super.captureQueue().map(([id, edits]) => [id, edits.map((edit) => (edit as UnconfirmedEdit).asJson)]);
  }

  protected override join({ before, edits }: OwnEdits, next: OwnEdits): OwnEdits {
    return { before, edits: [...edits, ...next.edits] };
  }

  protected override rebase(foreign: readonly Bundle[], own: readonly OwnEdits[]): readonly OwnEdits[] {
    return this.#makeAgain(foreign, own).behind;
  }

  protected override restoreBelow(
    queue: readonly (readonly Bundle[])[],
    own: readonly OwnEdits[],
  ): readonly OwnEdits[] {
    this.#hasEdited = true;
    const { below, behind } = this.#makeAgain(queue.flat(), own);
    const restored = queue.map(({ length }) => {
      const edits = below.splice(0, length);
      return {
        before: edits[0]!.before,
        edits: edits.map(({ before, applied }) => new UnconfirmedEdit(before, applied)),
      };
    });
    return [...restored, ...behind];
  }

  #follow(change: CommittedChange): void {
    this.#hasEdited ||= change.recursionIndex === undefined;
    const own = { before: change.before, edits: [new UnconfirmedEdit(change.before, change)] };
    const all = this.#unasked ? this.join(this.#unasked, own) : own;
    this.#unasked = this.#hasEdited ? undefined : all;
    if (this.#hasEdited) this.add(all);
  }

  /** Goes back to the workbook that the server knows, applies the bundles of others to that, and then this page's edits again. */
  #makeAgain(others: readonly Bundle[], own: readonly OwnEdits[]) {
    const gone = this.#unasked ? [this.#unasked, ...own] : own;
    const taken = gone.flatMap(({ edits }) => edits).reverse();
    const steps = taken.map(({ bundle, rollback }) => [rollback, bundle]);
    let model = gone[0]?.before ?? commandManager.model;
    const apply = (applied: AppliedBundle) => {
      const before = model;
      steps.push([applied.cmd.bundle, applied.rollback.bundle]);
      model = applied.model;
      return { before, applied };
    };
    let reasons: Reason[] = [];
    const below = others.map((bundle) => {
      const applied = unwrap(applyBundle(model, { bundle }), (error) => error);
      reasons.push(reasonOf(model, { bundle }));
      return apply(applied);
    });
    const behind = own.map(({ edits }) => {
      const before = model;
      const made = edits.flatMap((edit) => {
        const again = edit.makeBehind(reasons, model);
        reasons = again.reasons;
        return again.applied ? new UnconfirmedEdit(apply(again.applied).before, again.applied) : [];
      });
      return { before, edits: made };
    });
    const cmd = { bundle: steps.flatMap(([forth]) => forth!) };
    const rollback = { bundle: steps.reverse().flatMap(([, back]) => back!) };
    this.#unasked = undefined;
    commandManager.follow({ applied: { model, cmd, rollback }, reasons, isOurs: gone.length > 0 });
    return { below, behind };
  }
}
