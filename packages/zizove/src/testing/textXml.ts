/** Returns the XML of a run, as it is saved. */
export function run(text: string, properties = ""): string {
  return `<w:r>${properties && `<w:rPr>${properties}</w:rPr>`}<w:t>${text}</w:t></w:r>`;
}

/** Returns the XML of a paragraph, as it is saved. */
export function paragraph(text = ""): string {
  return text ? `<w:p>${run(text)}</w:p>` : "<w:p/>";
}

/** Returns the attributes of a revision or comment. */
export function by(author: string, date = "2024-05-01T10:00:00Z"): string {
  return `w:author="${author}" w:date="${date}"`;
}
