/** A run of a text, as a save writes it. */
export function run(text: string, properties = ""): string {
  return `<w:r>${properties && `<w:rPr>${properties}</w:rPr>`}<w:t>${text}</w:t></w:r>`;
}

/** A paragraph of a plain text, as a save writes it. */
export function paragraph(text = ""): string {
  return text ? `<w:p>${run(text)}</w:p>` : "<w:p/>";
}

/** The attributes of a tracked change or a comment. */
export function by(author: string, date = "2024-05-01T10:00:00Z"): string {
  return `w:author="${author}" w:date="${date}"`;
}
