import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { service } from "@zorvy/signals";
import { runToEnd } from "@zorvy/utils";
import { type AdditionalParts, documentPackage, openPackage } from "@zorvy/zizove/testing";
import { DocumentLayout } from "../layout/DocumentLayout.ts";
import type { FlowLayout, LineLayout, PageLayout } from "../layout/PageLayout.ts";

service.override(fontRuler, FileRuler);

const sides = ["top", "left", "bottom", "right"].map((side) => `<w:${side} w:w="0" w:type="dxa"/>`).join("");

/**
 * Formatting with simple dimensions: each character is 8 pixels wide, and each line is 20 pixels high. Cells have no
 * margins.
 */
const styles = `<w:styles><w:docDefaults>
  <w:rPrDefault><w:rPr><w:rFonts w:ascii="Courier New" w:hAnsi="Courier New"/><w:sz w:val="20"/></w:rPr></w:rPrDefault>
  <w:pPrDefault><w:pPr><w:spacing w:line="300" w:lineRule="exact"/></w:pPr></w:pPrDefault>
</w:docDefaults>
<w:style w:type="table" w:default="1" w:styleId="Table"><w:tblPr><w:tblCellMar>${sides}</w:tblCellMar></w:tblPr></w:style></w:styles>`;

/** Converts pixels to the unit of text in files. */
export const toTwips = (pixels: number) => Math.round(pixels * 15);

/** Returns a paragraph with text, which can contain tabs and line breaks, or with runs. */
export function paragraph(content = "", properties = ""): string {
  return `<w:p><w:pPr>${properties}</w:pPr>${content.startsWith("<") ? content : run(content)}</w:p>`;
}

export function run(text: string, properties = ""): string {
  const special: Record<string, string> = {
    "\t": "<w:tab/>",
    "\n": "<w:br/>",
    "\f": '<w:br w:type="page"/>',
    "\v": '<w:br w:type="column"/>',
  };
  const children = text.split(/([\t\n\f\v])/).map((part) => special[part] ?? `<w:t xml:space="preserve">${part}</w:t>`);
  return `<w:r><w:rPr>${properties}</w:rPr>${children.join("")}</w:r>`;
}

/** Returns a section whose pages have space for a number of characters and lines, with margins of 40 pixels. */
export function section(characters: number, lines: number, properties = ""): string {
  const margin = toTwips(40);
  return `<w:sectPr>${properties}<w:pgSz w:w="${toTwips(characters * 8 + 81)}" w:h="${toTwips(lines * 20 + 80)}"/>
    <w:pgMar w:top="${margin}" w:right="${margin}" w:bottom="${margin}" w:left="${margin}" w:header="150" w:footer="150"/></w:sectPr>`;
}

/** Returns the settings part with layout rules. */
export const compatibilitySettings = (rules: string) => ({
  settings: `<w:settings><w:compat>${rules}</w:compat></w:settings>`,
});
export const newFileSettings = compatibilitySettings('<w:compatSetting w:name="compatibilityMode" w:val="15"/>');

/** Opens a document with this body, and lays it out. */
export async function layOut(body: string, parts: AdditionalParts = {}) {
  const document = openPackage(await documentPackage(body, { styles, ...parts })).toDocumentModel();
  const layout = new DocumentLayout(document);
  runToEnd(layout.update());
  return { document, layout, pages: layout.pages };
}

function textOfLine({ pieces }: LineLayout): string {
  return pieces
    .map((piece) => (piece.kind === "text" ? piece.text : piece.kind === "tab" ? "\t" : ""))
    .join("")
    .replace(/ +$/, "");
}

/** Returns the lines of a flow, including those in tables. */
export function linesOf(flow: FlowLayout | undefined): LineLayout[] {
  return (flow?.blocks ?? []).flatMap((block) =>
    block.kind === "paragraph"
      ? block.lines
      : block.rows.flatMap(({ cells }) => cells.flatMap(({ content }) => linesOf(content))),
  );
}

/** Returns the text of a flow, with "|" between lines. */
export function textOfFlow(flow: FlowLayout | undefined): string {
  return linesOf(flow).map(textOfLine).join("|");
}

/** Returns the text of a page, with " || " between columns. */
export function textOfPage({ columns }: PageLayout): string {
  return columns.map(textOfFlow).join(" || ");
}
