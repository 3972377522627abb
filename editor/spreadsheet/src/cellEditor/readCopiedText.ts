/**
 * The text on the clipboard, for a cell that is edited. Where cells were copied, those with several lines stand in quotes, and
 * some programs end the last one with a line break.
 */
export function readCopiedText(data: DataTransfer): string {
  const text = data.getData("text/plain");
  if (!/<table\b/i.test(data.getData("text/html"))) return text;
  return text
    .replace(/\r\n?/g, "\n")
    .replace(/\n$/, "")
    .replace(/(?<=^|[\t\n])"((?:[^"]|"")*)"(?=[\t\n]|$)/g, (whole, quoted: string) =>
      // A cell may also say something in quotes.
      /[\t\n]|""/.test(quoted) ? quoted.replaceAll('""', '"') : whole,
    );
}
