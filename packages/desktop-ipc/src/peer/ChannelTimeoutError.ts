import { VError } from "@zorvy/utils";

/** Rejects a request without a response within the endpoint's time limit. */
export class ChannelTimeoutError extends VError {
  override name = "ChannelTimeoutError";

  constructor(eventName: string, winID: number, timeoutMs: number) {
    super("IPC channel {eventName} timed out waiting for window {winID}", {
      additional: { eventName, winID, timeoutMs },
    });
  }
}
