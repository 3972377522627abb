import type { TreeInstruction } from "@zorvy/document-editor/editing";
import { type EventIds, EventManager } from "@zorvy/egwalker";
import { logger } from "@zorvy/signals";
import { DocumentReplica } from "./replica/DocumentReplica.ts";

/** A document as a replica, with the events that have led to it. */
export class ReplicaCore {
  readonly replica: DocumentReplica;
  readonly events: EventManager<TreeInstruction, never>;
  /** Whether an event that fails throws, so that nothing goes on in a replica that may have gone astray. */
  isStrict = false;

  constructor(isRecognizing: boolean, ids: EventIds) {
    this.replica = new DocumentReplica(isRecognizing);
    this.events = new EventManager<TreeInstruction, never>({
      ids,
      replica: this.replica,
      onError: (error) => {
        if (this.isStrict) throw error;
        logger.error(error.message, "command", { error, additional: error.additional });
      },
    });
  }
}
