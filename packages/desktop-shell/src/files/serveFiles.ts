import { type FSWatcher, watch } from "node:fs";
import type { FileErrorCode } from "@zorvy/files";
import type { Result } from "@zorvy/utils";
import type { WorkerParent } from "../worker/parent.ts";
import { longOperations, quickOperations } from "./fileOperations.ts";

/** Messages to the process. A folder is watched until its number comes alone. */
export type FileRequest =
  { id: number; operation: string; input: readonly unknown[] } | { watch: number; folder?: string };

/** Messages of the process. */
export type FileReport =
  | { id: number; answer: Result<unknown, FailedOperation> }
  /** An entry of this name has appeared in a watched folder, or gone. */
  | { watch: number; name: string }
  | { isWorking: true };

/** A `FileOperationError` on its way between processes. */
export interface FailedOperation {
  code: FileErrorCode;
  context: Record<string, unknown>;
}

export const SIGN_OF_LIFE_MS = 5000;

const operations: Readonly<Record<string, (...input: any[]) => Promise<Result<unknown, FailedOperation>>>> = {
  ...quickOperations,
  ...longOperations,
};

/** The program of a process that touches users' files for the main process. */
export function serveFiles(parent: WorkerParent): void {
  const watchers = new Map<number, FSWatcher>();
  const report = (message: FileReport) => parent.postMessage(message);

  const watchFolder = async (number: number, folder: string) => {
    // A folder that doesn't respond would hold up the whole process.
    if (!(await quickOperations.findStatus(folder)).ok) return;
    const watcher = watch(folder, (event, name) => event === "rename" && name && report({ watch: number, name }));
    watchers.set(
      number,
      watcher.on("error", () => watcher.close()),
    );
  };

  parent.on("message", async ({ data }) => {
    const request = data as FileRequest;
    if ("watch" in request) {
      watchers.get(request.watch)?.close();
      if (request.folder) await watchFolder(request.watch, request.folder).catch(() => {});
      return;
    }
    const signs = setInterval(() => report({ isWorking: true }), SIGN_OF_LIFE_MS);
    const answer = await operations[request.operation]!(...request.input);
    clearInterval(signs);
    if (answer.ok) return report({ id: request.id, answer });
    const { code, context } = answer.error;
    report({ id: request.id, answer: { ok: false, error: { code, context } } });
  });
  parent.on("disconnect", () => watchers.forEach((watcher) => watcher.close()));
}
