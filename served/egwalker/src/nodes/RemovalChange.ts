import { Effect, TreeChange } from "./TreeChange.ts";

/**
 * Takes something out of the document. Undone, it leaves no trace: who sees the document without it doesn't know it,
 * should it be done again.
 */
export abstract class RemovalChange extends TreeChange {
  override get wanted(): Effect {
    return this.exists ? Effect.Done : Effect.None;
  }
}
