import { service } from "@zorvy/signals";
import { type EditOperations, PlainCommands } from "./PlainCommands.ts";

/** What a command says of itself for the time when changes are tracked. */
export interface CommandTracking {
  /** Its changes are never tracked, and nobody expects them to be: comments, settling changes. */
  readonly revisionsDisabled?: boolean;
  /** Its changes can't be tracked. They are made all the same, and the user is told. */
  readonly revisionsNotSupported?: boolean;
}

/** The operations that write changes as tracked ones. */
export interface RevisionLayer extends EditOperations {
  /** Whether changes are tracked now. */
  readonly isActive: boolean;
  notifyNonRevisionableAction(): void;
}

/** Chooses between operations that track changes and plain ones for the running command. */
export class TrackingSwitch {
  /** Always the plain ones: for what writes the marks of tracked changes itself, or must not be tracked. */
  readonly plain = new PlainCommands();
  revisionLayer: RevisionLayer | undefined;
  #isUntracked = false;
  #held: boolean | undefined;

  get isTracking(): boolean {
    return !this.#isUntracked && (this.#held ?? this.revisionLayer?.isActive === true);
  }

  /** Goes on tracking changes or not, whatever the document says meanwhile, until what it returns is called. */
  hold(): () => void {
    this.#held = this.revisionLayer?.isActive === true;
    return () => {
      this.#held = undefined;
    };
  }

  /** For a command of which only some changes can't be tracked. */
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

/** The operations for the running command: they track its changes while that is switched on. */
export function edit(): EditOperations {
  return trackingSwitch.isTracking ? trackingSwitch.revisionLayer! : trackingSwitch.plain;
}
