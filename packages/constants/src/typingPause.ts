/** A user who types without such a pause may not have noticed what has just appeared on the screen. */
export const TYPING_PAUSE_MS = 2000;

/** The longest time between two keys of a user who types slowly but without a pause. */
export const MAX_KEY_INTERVAL_MS = 500;
