/** Whoever types on without such a pause hasn't looked up yet, and doesn't know what has come up on the screen. */
export const TYPING_PAUSE_MS = 2000;
