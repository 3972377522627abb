/**
 * Returns the text on the clipboard for an edited cell. Formatted text is trimmed, because it mostly ends with the line
 * break of its paragraph. Copied cells with several lines are in quotes, which are removed.
 */
export function readCopiedText(data: DataTransfer): string {
  const text = data.getData("text/plain");
  const html = data.getData("text/html");
  if (!/<table\b/i.test(html)) return html ? text.trim() : text;
  return text
    .replace(/\r\n?/g, "\n")
    .trim()
    .replace(/(?<=^|[\t\n])"((?:[^"]|"")*)"(?=[\t\n]|$)/g, (whole, quoted: string) =>
      // Quotes can also be part of the text of a cell.
      /[\t\n]|""/.test(quoted) ? quoted.replaceAll('""', '"') : whole,
    );
}
