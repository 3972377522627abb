/** Functions that return small parts of a document's XML, in the form in which it is saved. */

export function run(text: string, properties = ""): string {
  return `<w:r>${properties && `<w:rPr>${properties}</w:rPr>`}<w:t>${text}</w:t></w:r>`;
}

/** Returns a paragraph with plain text or with runs. */
export function p(content = "", properties = ""): string {
  const inner = (properties && `<w:pPr>${properties}</w:pPr>`) + (/^(<|$)/.test(content) ? content : run(content));
  return inner ? `<w:p>${inner}</w:p>` : "<w:p/>";
}

/** Returns a table. Each row is an array with the text or the blocks of its cells. */
export function table(...rows: string[][]): string {
  const cell = (content: string) => `<w:tc>${content.startsWith("<") ? content : p(content)}</w:tc>`;
  const grid = '<w:gridCol w:w="1500"/>'.repeat(rows[0]!.length);
  return `<w:tbl><w:tblGrid>${grid}</w:tblGrid>${rows.map((row) => `<w:tr>${row.map(cell).join("")}</w:tr>`).join("")}</w:tbl>`;
}

/** Returns a link to the position of `bookmark`. */
export function link(text: string): string {
  return `<w:hyperlink w:anchor="top">${run(text, '<w:rStyle w:val="Hyperlink"/>')}</w:hyperlink>`;
}

export function bookmark(content: string, id = 1): string {
  return `<w:bookmarkStart w:id="${id}" w:name="${id === 1 ? "top" : `mark${id}`}"/>${content}<w:bookmarkEnd w:id="${id}"/>`;
}

/** Returns content with the comment that has the id 1. */
export function commented(content: string): string {
  return `<w:commentRangeStart w:id="1"/>${content}<w:commentRangeEnd w:id="1"/><w:r><w:commentReference w:id="1"/></w:r>`;
}

export function field(instruction: string, result: string): string {
  return `<w:fldSimple w:instr="${instruction}">${run(result)}</w:fldSimple>`;
}

/** Returns a content control around runs. */
export function control(content: string): string {
  return `<w:sdt><w:sdtPr><w:tag w:val="name"/></w:sdtPr><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
}

/** Returns a content control with placeholder text. */
export function placeholderControl(placeholder: string): string {
  return control(placeholder).replace("</w:sdtPr>", "<w:showingPlcHdr/></w:sdtPr>");
}

/** Returns a text form field in the old format, with the bookmark that names it. */
export function formField(content: string, id = 1): string {
  return oldStyleField("FORMTEXT", "<w:textInput/>", content, id);
}

/** Returns a check box in the old format, with the bookmark that names it. */
export function checkBoxField(id = 1): string {
  return oldStyleField("FORMCHECKBOX", "<w:checkBox><w:sizeAuto/></w:checkBox>", "", id);
}

function oldStyleField(instruction: string, data: string, content: string, id: number): string {
  const mark = (type: string, inner = "") => `<w:r><w:fldChar w:fldCharType="${type}">${inner}</w:fldChar></w:r>`;
  const begin = mark("begin", `<w:ffData><w:enabled/>${data}</w:ffData>`);
  const code = `<w:r><w:instrText xml:space="preserve"> ${instruction} </w:instrText></w:r>`;
  return bookmark(`${begin}${code}${mark("separate")}${content}${mark("end")}`, id);
}

export const equation = "<m:oMath><m:r><m:t>x</m:t></m:r></m:oMath>";

/** Returns the start of a revision's element, without the closing bracket. */
export function revisionElementStart(tag: string, author = "Анна"): string {
  return `<w:${tag} w:author="${author}" w:date="2026-05-01T10:00:00Z"`;
}

export function ins(content: string, author?: string): string {
  return `${revisionElementStart("ins", author)}>${content}</w:ins>`;
}

export function del(content: string, author?: string): string {
  return `${revisionElementStart("del", author)}>${content.replace(/(<\/?)w:t>/g, "$1w:delText>")}</w:del>`;
}

/** Returns the properties of a paragraph whose mark is inserted or deleted. */
export function revisedMark(tag: string, author?: string): string {
  return `<w:rPr>${revisionElementStart(tag, author)}/></w:rPr>`;
}
