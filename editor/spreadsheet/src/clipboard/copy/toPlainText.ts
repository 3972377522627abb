/** Rows of texts with tabs between them. One that would be taken for several cells stands in quotes. */
export function toPlainText(rows: readonly (readonly string[])[]): string {
  const quoted = (text: string) => (/^"|[\t\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);
  return rows.map((texts) => texts.map(quoted).join("\t")).join("\n");
}
