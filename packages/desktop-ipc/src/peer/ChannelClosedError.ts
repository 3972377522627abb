import { VError } from "@zorvy/utils";

/** Rejects a request whose channel is closed, or closes before the other side has answered. */
export class ChannelClosedError extends VError {
  override name = "ChannelClosedError";

  constructor(eventName: string, winID: number) {
    super("IPC channel {eventName} closed before window {winID} answered", { additional: { eventName, winID } });
  }
}
