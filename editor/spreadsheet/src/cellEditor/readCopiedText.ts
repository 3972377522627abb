/**
 * The text on the clipboard, for a cell that is edited. Formatted text mostly ends with the line break of its
 * paragraph, which would leave an empty line. Where cells were copied, those with several lines stand in quotes.
 */
export function readCopiedText(data: DataTransfer): string {
  const text = data.getData("text/plain");
  const html = data.getData("text/html");
  if (!/<table\b/i.test(html)) return html ? text.trim() : text;
  return text
    .replace(/\r\n?/g, "\n")
    .trim()
    .replace(/(?<=^|[\t\n])"((?:[^"]|"")*)"(?=[\t\n]|$)/g, (whole, quoted: string) =>
      // A cell may also say something in quotes.
      /[\t\n]|""/.test(quoted) ? quoted.replaceAll('""', '"') : whole,
    );
}
