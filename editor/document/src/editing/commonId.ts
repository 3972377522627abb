import { mixIds } from "@zorvy/utils";
import type { ModelTreeNode } from "@zorvy/zizove";
import { commandManager } from "./CommandManager.ts";

/**
 * The id for a new node of which there is to be one, named by what has it and by what it is there. All copies of the document come to the
 * same: of those who make it at the same time, none adds a second one.
 */
export function commonId(owner: ModelTreeNode, name: `qix:${string}`): string {
  let id = mixIds(owner._id, name);
  while (commandManager.isTaken(id)) id = mixIds(id, name);
  return id;
}
