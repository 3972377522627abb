import { isAbsolute, join } from "node:path";
import { VError } from "@zorvy/utils";
import * as v from "valibot";
import { checkOwnFolder } from "../files/ownFolder.ts";
import { operationId as operationIdRule } from "../values.ts";

export interface OperationPaths {
  /** The folder of the updater. */
  root: string;
  operations: string;
  /** The folder of this operation, in which all that follows lies. */
  operation: string;
  request: string;
  state: string;
  result: string;
  recovery: string;
  journal: string;
  lock: string;
}

export function operationsFolder(userDataPath: string): { root: string; operations: string } {
  if (!isAbsolute(userDataPath)) throw new VError("Updater user data path must be absolute");
  const root = join(userDataPath, "updater");
  return { root, operations: join(root, "operations") };
}

/** Where the application and the coordinator find an operation's files. Throws when the names make no path. */
export function operationPaths(userDataPath: string, operationId: string): OperationPaths {
  const folders = operationsFolder(userDataPath);
  if (!isOperationId(operationId)) throw new VError("Updater operation identifier is invalid");
  const operation = join(folders.operations, operationId);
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

/** Throws unless an operation's folder and those around it are folders themselves, and not links. */
export async function checkOperationFolders({ root, operations, operation }: OperationPaths): Promise<void> {
  for (const folder of [root, operations, operation]) await checkOwnFolder(folder);
}
