/** Whoever types on without such a pause hasn't looked up yet, and doesn't know what has come up on the screen. */
export const TYPING_PAUSE_MS = 2000;

/** Within this time, a user who types on slowly presses the next key. */
export const NEXT_KEY_MS = 500;
