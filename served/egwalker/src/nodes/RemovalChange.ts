import { Effect, TreeChange } from "./TreeChange.ts";

/**
 * Removes content from the document. Has no effect once undone: the authors of later events then don't know it, even if
 * it is redone.
 */
export abstract class RemovalChange extends TreeChange {
  override get wanted(): Effect {
    return this.exists ? Effect.Done : Effect.None;
  }
}
