import {
  type AppliedCommand,
  commandManager,
  type Instruction,
  isTreeInstruction,
  type TreeInstruction,
  TreeOp,
  writtenText,
} from "@zorvy/document-editor/editing";
import { appStore, DeadlockReason } from "@zorvy/editor-shared";
import { type IncomingEdit, NumberedExchange, type OfflineQueue } from "@zorvy/session-client";
import { VError } from "@zorvy/utils";
import { isInstruction } from "./isInstruction.ts";

/** Instructions, each at the place of what undoes it. */
interface OwnInstructions {
  readonly edits: TreeInstruction[];
  readonly rollbacks: TreeInstruction[];
}

/** What is stored again with each letter stays short. */
const LONGEST_TYPED = 100;

type Bundles = readonly (readonly unknown[])[];

/** Exchanges the commands of a text document, whose history keeps them with their rollbacks. */
export class CommandExchange extends NumberedExchange<OwnInstructions> {
  /** `onChange` is told whenever there is more to send. */
  constructor(onChange: () => void) {
    super();
    const follow = ({ origin, ...change }: AppliedCommand & { origin: string }) => {
      if (origin === "remote") return;
      // The history and the document go on using theirs.
      this.add(structuredClone(ownOf(change)));
      onChange();
    };
    this.runInDestroyScope(() => commandManager.emitter.subscribe("afterModelChange", follow));
  }

  /** Documents that are edited in another way send events. */
  override isValidBundle({ bundle }: IncomingEdit): boolean {
    return bundle.every(isInstruction);
  }

  textOf(queue: OfflineQueue): string {
    return writtenText(queue.flatMap(([, edits]) => edits as TreeInstruction[]));
  }

  protected override rebase(foreign: Bundles, own: readonly OwnInstructions[]): readonly OwnInstructions[] {
    return structuredClone(receive(foreign.flat(), own).slice(1));
  }

  protected override restoreBelow(restored: Bundles, own: readonly OwnInstructions[]): readonly OwnInstructions[] {
    let above = own;
    const below = restored.map((edits) => {
      const [made, ...others] = structuredClone(receive(edits, above));
      above = others;
      return made!;
    });
    return [...below, ...above];
  }

  protected override join(first: OwnInstructions, { edits, rollbacks }: OwnInstructions): OwnInstructions {
    for (const [index, edit] of edits.entries()) append(first, edit, rollbacks[index]!);
    return first;
  }
}

/** Letters that were typed in a row become one instruction: without a network, there can be very many. */
function append({ edits, rollbacks }: OwnInstructions, edit: TreeInstruction, rollback: TreeInstruction): void {
  const last = edits.at(-1);
  if (edit[0] === TreeOp.InsertText && last?.[0] === TreeOp.InsertText && last[1] === edit[1]) {
    const [op, node, offset, typed] = last;
    if (edit[2] === offset + typed.length && typed.length < LONGEST_TYPED) {
      const text = typed + edit[3];
      edits.splice(-1, 1, [op, node, offset, text]);
      rollbacks.splice(-1, 1, [TreeOp.DeleteText, node, offset, text.length]);
      return;
    }
  }
  edits.push(edit);
  rollbacks.push(rollback);
}

/** Answers the foreign instructions too, before one's own. */
function receive(foreign: readonly unknown[], own: readonly OwnInstructions[]): readonly OwnInstructions[] {
  const changes = own.map(({ edits, rollbacks }) => ({
    command: { bundle: edits },
    rollback: { bundle: [...rollbacks].reverse() },
  }));
  let applied: readonly AppliedCommand[] | undefined;
  try {
    applied = commandManager.receive({ bundle: foreign as Instruction[] }, changes);
  } finally {
    // Also when the page can't follow: a second attempt would apply the bundle twice.
    if (!applied) appStore.enterDeadlocked(DeadlockReason.INCONSISTENCY);
  }
  if (!applied) throw new VError("A bundle of another user doesn't fit the document");
  return applied.map(ownOf);
}

function ownOf({ command, rollback }: AppliedCommand): OwnInstructions {
  return {
    edits: command.bundle.filter(isTreeInstruction),
    rollbacks: rollback.bundle.filter(isTreeInstruction).reverse(),
  };
}
