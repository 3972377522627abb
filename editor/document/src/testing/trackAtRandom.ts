import type { PackageSnapshot } from "@zorvy/core-contracts";
import { toastStore } from "@zorvy/design-system/core";
import { localSession } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import type { SeededRandom } from "@zorvy/utils/testing";
import { RevisionDisplayMode } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { TreeOp } from "../instructions/Instruction.ts";
import { revisionMode, setTracking } from "../tracking/RevisionMode.ts";
import { resolveAllRevisions } from "../tracking/resolveRevisions.ts";
import { commentTextsIn } from "./commentTextsIn.ts";
import { editAtRandom, type RandomEdits } from "./editAtRandom.ts";
import { assertSame, TestEditor } from "./openEditor.ts";
import { type RandomCommand, randomCommands } from "./randomCommands.ts";
import { readableContentOf, STORY_BREAK } from "./readableContentOf.ts";
import { withFlags } from "./withFlags.ts";

/**
 * Accepts all revisions of a document, then runs random commands of three authors with tracking on. In addition to the
 * checks of `editAtRandom`, rejecting all must restore the original, and accepting and rejecting must have the results
 * that their previews display, also after saving.
 */
export async function trackAtRandom(source: PackageSnapshot, edits: RandomEdits): Promise<PackageSnapshot> {
  const run = <Result>(work: () => Result) => withFlags(edits.flags ?? [], work);
  service.instantiate(revisionMode);
  const tracked = run(() => {
    const start = new TestEditor(source);
    resolveAllRevisions("accept");
    setTracking(true);
    return start.save();
  });
  const original = run(() => readableContentOf(new TestEditor(tracked).document));

  const check = (editor: TestEditor) => checkResolving(editor, original);
  const trackable = Object.entries(randomCommands).filter(([, { isUntracked }]) => !isUntracked);
  const commands = Object.fromEntries(trackable.map(([name, command]) => [name, byAnyAuthor(command)]));
  const saved = await editAtRandom(tracked, { ...edits, commands, check });
  run(() => check(new TestEditor(saved)));
  return saved;
}

/**
 * Throws unless accepting and rejecting all revisions have the results that their previews display. If `original` is
 * given, rejecting must also restore that.
 */
export function checkResolving({ document }: TestEditor, original?: string): void {
  for (const [decision, mode] of [
    ["accept", RevisionDisplayMode.Final],
    ["reject", RevisionDisplayMode.Original],
  ] as const) {
    document.revisions.mode = mode;
    const preview = withoutPairs(readableContentOf(document));
    document.revisions.mode = RevisionDisplayMode.AllMarkup;
    const point = commandManager.currentPoint;
    const discussed = commentTextsIn(document);
    resolveAllRevisions(decision);
    if (decision === "accept") assertSame(commentTextsIn(document), discussed, "The comments after accepting all");
    const reading = readableContentOf(document);
    if (decision === "reject" && original !== undefined) assertSame(reading, original, "To reject all");
    const resolved = withoutPairs(reading);
    assertSame(resolved, asSettled(preview, resolved), `Beside its preview, to ${decision} all`);
    if (commandManager.currentPoint !== point) commandManager.undo();
  }
}

/** The preview hides a marker together with its table, but resolving moves the marker out of the table. */
function withoutPairs(reading: string): string {
  return reading.replace(/⟦\w+:|⟧/g, "");
}

/** When two sections are joined, the headers of only one remain. */
function asSettled(preview: string, resolved: string): string {
  const [[body, ...stories], [, ...left]] = [preview.split(STORY_BREAK), resolved.split(STORY_BREAK)];
  return [body, ...left.filter((story) => stories.includes(story))].join(STORY_BREAK);
}

const changeNothing = command({ actionName: "nothing" }, () => commandManager.handle([TreeOp.Empty]));

/** Undoes changes for which the user is notified that they weren't tracked. */
function byAnyAuthor(random: RandomCommand): RandomCommand {
  const run = (dice: SeededRandom) => {
    localSession.userName = dice.pick(["Анна", "Анна", "Boris", "Вера"]);
    commandManager.finishGrouping();
    const point = commandManager.currentPoint;
    random.run(dice);
    if (!toastStore.has("untracked-change")) return;
    toastStore.close("untracked-change");
    while (commandManager.currentPoint !== point) commandManager.undo();
    // Clears the redo history, so that a later redo can't restore them.
    changeNothing();
  };
  return { ...random, run };
}
