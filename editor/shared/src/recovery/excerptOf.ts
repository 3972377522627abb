const SHOWN_LENGTH = 200;
const SHOWN_LINES = 6;

/** The beginning of a long text. Of one that has gone on, the end is what the user hasn't seen yet. */
export function excerptOf(text: string, hasGoneOn = false): string {
  const lines = text.split("\n");
  const shown = (hasGoneOn ? lines.slice(-SHOWN_LINES) : lines.slice(0, SHOWN_LINES)).join("\n");
  const part = hasGoneOn ? shown.slice(-SHOWN_LENGTH) : shown.slice(0, SHOWN_LENGTH);
  if (part.length === text.length) return text;
  return hasGoneOn ? `…${part}` : `${part}…`;
}
