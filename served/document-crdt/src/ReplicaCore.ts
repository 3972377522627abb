import type { TreeInstruction } from "@zorvy/document-editor/editing";
import { type EventIds, EventManager } from "@zorvy/egwalker";
import { logger } from "@zorvy/signals";
import { DocumentReplica } from "./replica/DocumentReplica.ts";

/** A document as a replica, with its events. */
export class ReplicaCore {
  readonly replica: DocumentReplica;
  readonly events: EventManager<TreeInstruction, never>;
  /** Whether a failed event throws, so that a possibly inconsistent replica isn't used any further. */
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
