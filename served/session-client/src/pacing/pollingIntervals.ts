/** The intervals of the session's timers, in milliseconds. */
export const pollingIntervals = {
  /** How often to check for missed edits and changed permissions. */
  commonPolling: 60_000,
  pingPolling: 60_000,
  /** The delay before the next attempt to reconnect. */
  reconnectPolling: 30_000,
  /** The delay before the first retry of a failed status poll. */
  statusPollRestart: 30_000,
};
