/** How often the timers of a session fire, in milliseconds. */
export const pollingIntervals = {
  /** The check for missed changes and lost rights. */
  commonPolling: 60_000,
  pingPolling: 60_000,
  /** The wait before the next attempt to reconnect. */
  reconnectPolling: 30_000,
  /** The first wait before a failed poll of the status starts again. */
  statusPollRestart: 30_000,
};
