const SHOWN_LENGTH = 200;
const SHOWN_LINES = 6;

/** Returns the beginning of a long text. */
export function shortenText(text: string): string {
  const part = text.split("\n").slice(0, SHOWN_LINES).join("\n").slice(0, SHOWN_LENGTH);
  return part.length === text.length ? text : `${part}…`;
}
