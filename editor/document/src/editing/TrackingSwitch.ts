import { service } from "@zorvy/signals";
import { type EditOperations, PlainCommands } from "./PlainCommands.ts";

/** How a command behaves while changes are tracked. */
export interface CommandTracking {
  /**
   * Whether its changes are never tracked because users don't expect that, such as adding comments or resolving
   * revisions.
   */
  readonly revisionsDisabled?: boolean;
  /** Whether its changes can't be tracked. They are made untracked, and the user is notified. */
  readonly revisionsNotSupported?: boolean;
}

/** The operations that record changes as revisions. */
export interface RevisionLayer extends EditOperations {
  /** Whether changes are tracked. */
  readonly isActive: boolean;
  notifyNonRevisionableAction(): void;
}

/** Selects the operations for the running command: tracked or plain ones. */
export class TrackingSwitch {
  /** The untracked operations, for code that writes revisions itself or must not be tracked. */
  readonly plain = new PlainCommands();
  revisionLayer: RevisionLayer | undefined;
  #isUntracked = false;
  #held: boolean | undefined;

  get isTracking(): boolean {
    return !this.#isUntracked && (this.#held ?? this.revisionLayer?.isActive === true);
  }

  /**
   * Keeps the present tracking state, even if the document's setting changes, until the returned function is called.
   */
  hold(): () => void {
    this.#held = this.revisionLayer?.isActive === true;
    return () => {
      this.#held = undefined;
    };
  }

  /** For commands that can track only some of their changes. */
  notifyNonRevisionableActionIfNeeded(): void {
    if (this.isTracking) this.revisionLayer!.notifyNonRevisionableAction();
  }

  run<Result>({ revisionsDisabled, revisionsNotSupported }: CommandTracking, body: () => Result): Result {
    if (revisionsNotSupported) this.notifyNonRevisionableActionIfNeeded();
    const wasUntracked = this.#isUntracked;
    this.#isUntracked ||= Boolean(revisionsDisabled || revisionsNotSupported);
    try {
      return body();
    } finally {
      this.#isUntracked = wasUntracked;
    }
  }
}

export const trackingSwitch = service(TrackingSwitch);

/** Returns the operations for the running command, which track its changes if tracking is on. */
export function edit(): EditOperations {
  return trackingSwitch.isTracking ? trackingSwitch.revisionLayer! : trackingSwitch.plain;
}
