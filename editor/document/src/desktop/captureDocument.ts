import { type EncodedPackage, encodePackageDeferred, type PackageSnapshot } from "@zorvy/core-contracts";
import { runInSlices } from "@zorvy/editor-shared";
import type { OoxmlTransformer } from "@zorvy/ooxml-transformer";
import type { HistoryPoint } from "@zorvy/signals";
import { runToEnd, stopCounter, type Task } from "@zorvy/utils";
import { type DocumentNode, lookNow, type TextDocumentStructure } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";

/** How long changes of the user can make the page begin again. */
const PATIENCE_MS = 5_000;
/** How long a step of the export may take. */
const STEP_MS = 4;

export interface CapturedPackage {
  snapshot: EncodedPackage;
  /** The package has all changes up to this point, and none that came later. */
  point: HistoryPoint;
}

/**
 * Writes a document into the package that it came from, while the user goes on working. A change in the middle would leave
 * the package half old and half new, so then it begins again; after a while, the page holds still for it. Whoever would
 * rather give up aborts the signal.
 */
export async function captureDocument(
  document: DocumentNode,
  structure: TextDocumentStructure,
  transformer: OoxmlTransformer,
  signal?: AbortSignal,
): Promise<CapturedPackage> {
  const giveUpAt = performance.now() + PATIENCE_MS;
  for (;;) {
    signal?.throwIfAborted();
    // Or what is typed next would join the last step of undo, and count as saved.
    commandManager.finishGrouping();
    const [takenAt, point] = [lookNow(), commandManager.currentPoint];
    const task = exportPackage(document, structure);
    const snapshot =
      performance.now() < giveUpAt
        ? await runInSlices(endWhen(() => document.changedAt > takenAt, task))
        : runToEnd(task);
    // From here on only trees are read that nobody changes.
    if (snapshot) return { snapshot: await runInSlices(encodePackageDeferred(snapshot, transformer)), point };
  }
}

function* exportPackage(document: DocumentNode, structure: TextDocumentStructure): Task<PackageSnapshot> {
  const counter = stopCounter(0, { maximumDurationMilliseconds: STEP_MS });
  yield* structure.updateFromDocumentModelDeferred(document, { stopCounter: counter });
  const { main } = yield* structure.deserializeDeferred("main", { externalize: false });
  return main as PackageSnapshot;
}

/** Breaks off a task, with nothing to answer, when the condition holds after a pause. */
function* endWhen<T>(condition: () => boolean, task: Task<T>): Task<T | undefined> {
  for (let step = task.next(); ; step = task.next()) {
    if (step.done) return step.value;
    yield;
    if (condition()) return undefined;
  }
}
