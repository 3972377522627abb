import { isAbsolute, join } from "node:path";
import { VError } from "@zorvy/utils";
import * as v from "valibot";
import { checkOwnFolder } from "../files/ownFolder.ts";
import { operationIdSchema as operationIdRule } from "../values.ts";

export interface OperationPaths {
  /** The folder of the updater. */
  root: string;
  operations: string;
  /** The folder of this operation, which contains the files below. */
  operation: string;
  request: string;
  state: string;
  result: string;
  recovery: string;
  journal: string;
  lock: string;
}

const ABANDONED = /^(.+)\.abandoned-(\d+)$/;

export function operationsFolder(userDataPath: string): { root: string; operations: string } {
  if (!isAbsolute(userDataPath)) throw new VError("Updater user data path must be absolute");
  const root = join(userDataPath, "updater");
  return { root, operations: join(root, "operations") };
}

/**
 * Returns the paths of an operation's files. Throws if the id or the path is invalid. `folderName` differs from the id
 * for an abandoned operation.
 */
export function operationPaths(userDataPath: string, operationId: string, folderName = operationId): OperationPaths {
  const folders = operationsFolder(userDataPath);
  if (!isOperationId(operationId)) throw new VError("Updater operation identifier is invalid");
  const operation = join(folders.operations, folderName);
  return {
    ...folders,
    operation,
    request: join(operation, "request.json"),
    state: join(operation, "state.json"),
    result: join(operation, "result.json"),
    recovery: join(operation, "recovery.json"),
    journal: join(operation, "journal.jsonl"),
    lock: join(operation, "operation.lock"),
  };
}

export function isOperationId(name: string): boolean {
  return v.is(operationIdRule, name);
}

/** Returns a new folder name for an operation, so that it isn't resumed. */
export function abandonedName(operationId: string): string {
  return `${operationId}.abandoned-${Date.now()}`;
}

/** Returns the operation of a folder, and when it was abandoned, or `undefined` for other folders. */
export function readFolderName(folderName: string): { operationId: string; abandonedAt?: number } | undefined {
  const [, operationId = folderName, time] = ABANDONED.exec(folderName) ?? [];
  return isOperationId(operationId) ? { operationId, ...(time && { abandonedAt: Number(time) }) } : undefined;
}

/** Throws unless an operation's folder and its parent folders are real folders and not links. */
export async function checkOperationFolders({ root, operations, operation }: OperationPaths): Promise<void> {
  for (const folder of [root, operations, operation]) await checkOwnFolder(folder);
}
