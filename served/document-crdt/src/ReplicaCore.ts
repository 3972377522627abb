import type { TreeInstruction } from "@zorvy/document-editor/editing";
import { type EventIds, EventManager } from "@zorvy/egwalker";
import { logger } from "@zorvy/signals";
import type { DocumentNode } from "@zorvy/zizove";
import { Fittings } from "./Fittings.ts";
import { DocumentReplica } from "./replica/DocumentReplica.ts";
import { UserEdits } from "./UserEdits.ts";

/** A document as a replica, and what watches over that. */
export class ReplicaCore {
  readonly replica: DocumentReplica;
  readonly events: EventManager<TreeInstruction, never>;
  readonly userEdits: UserEdits;
  readonly fittings: Fittings;
  /** Whether an event that fails throws, so that nothing goes on in a replica that may have gone astray. */
  isStrict = false;

  constructor(document: DocumentNode, isRecognizing: boolean, ids: EventIds) {
    this.replica = new DocumentReplica(document, isRecognizing);
    this.events = new EventManager<TreeInstruction, never>({
      ids,
      replica: this.replica,
      onError: (error) => {
        if (this.isStrict) throw error;
        logger.error(error.message, "command", { error, additional: error.additional });
      },
    });
    this.userEdits = new UserEdits(this.events, this.replica);
    this.fittings = new Fittings(document, this.events, this.replica, this.userEdits);
  }
}
