import { type FSWatcher, watch } from "node:fs";
import { basename, dirname } from "node:path";
import { type FileErrorCode, onFileProgress } from "@zorvy/files";
import { type Result, toError, unwrap } from "@zorvy/utils";
import type { WorkerParent } from "../worker/workerParent.ts";
import { longOperations, quickOperations } from "./fileOperations.ts";

/** Messages to the process. A file is watched until its number is sent without a path. */
export type FileRequest =
  { id: number; operation: string; input: readonly unknown[] } | { watch: number; path?: string };

export type WatchReport =
  /**
   * An entry of this name has appeared or disappeared in the folder of a watched file, or the file itself has changed.
   */
  | { watch: number; name: string }
  /** The file can't be watched, or no longer. */
  | { watch: number; failure: string; reason: string };

/** Messages from the process. While it works, it also reports progress. */
export type FileReport = { id: number; answer: Result<unknown, FailedOperation> } | WatchReport | { isWorking: true };

/** A `FileOperationError` as sent between processes. */
export interface FailedOperation {
  code: FileErrorCode;
  context: Record<string, unknown>;
}

const operations: Readonly<Record<string, (...input: any[]) => Promise<Result<unknown, FailedOperation>>>> = {
  ...quickOperations,
  ...longOperations,
};

/** The program of a process that accesses users' files for the main process. */
export function serveFiles(parent: WorkerParent): void {
  /** `undefined` while a folder hasn't responded yet. */
  const watchers = new Map<number, FSWatcher | undefined>();
  const report = (message: FileReport) => parent.postMessage(message);

  const watchFile = async (number: number, path: string) => {
    watchers.set(number, undefined);
    const [folder, file] = [dirname(path), basename(path)];
    // Checked first, because watching a folder that doesn't respond would block the whole process.
    unwrap(await quickOperations.findStatus(folder), (error) => error);
    if (!watchers.has(number)) return;
    const watcher = watch(folder, (event, name) => {
      // Changes of other files are ignored, as they can be frequent, for example in a downloads folder.
      if (name && (event === "rename" || name === file)) report({ watch: number, name });
    });
    watchers.set(number, watcher);
    watcher.on("error", (error) => {
      watcher.close();
      fail(number, "File watcher failed, stopping it", error);
    });
  };
  const fail = (watch: number, failure: string, error: unknown) =>
    report({ watch, failure, reason: toError(error).message });

  const stopSigns = onFileProgress(() => report({ isWorking: true }));
  parent.on("message", async ({ data }) => {
    const request = data as FileRequest;
    if ("watch" in request) {
      watchers.get(request.watch)?.close();
      watchers.delete(request.watch);
      if (!request.path) return;
      const failToStart = (error: unknown) => fail(request.watch, "Failed to start file watcher", error);
      return watchFile(request.watch, request.path).catch(failToStart);
    }
    const answer = await operations[request.operation]!(...request.input);
    if (answer.ok) return report({ id: request.id, answer });
    const { code, context } = answer.error;
    report({ id: request.id, answer: { ok: false, error: { code, context } } });
  });
  parent.on("disconnect", () => {
    stopSigns();
    watchers.forEach((watcher) => watcher?.close());
  });
}
