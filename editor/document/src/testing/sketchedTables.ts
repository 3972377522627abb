import { nodesBetween, type TableCellNode, TableIdentity, type TableNode } from "@zorvy/zizove";
import { editorSelection } from "../positions/EditorSelection.ts";
import { cellOf, rectIncludingMerges } from "../positions/TableRect.ts";
import { selectRect } from "../tables/selectRect.ts";
import { caretNodesIn } from "../testApi/StoryText.ts";
import { openEditor, type TestEditor } from "./openEditor.ts";
import { p } from "./xml.ts";

/**
 * Returns a table from a sketch, which has a word for each grid position, and "/" between rows: the text of a cell or
 * "." for an empty one, "<" for a cell covered from the left, "^" for one covered from above, and "_" for a column that
 * the row skips. Columns are 100 pixels wide.
 */
export function sketchedTable(sketch: string, properties = ""): string {
  const rows = sketch.split(" / ");
  const grid = '<w:gridCol w:w="1500"/>'.repeat(rows[0]!.split(" ").length);
  return `<w:tbl><w:tblPr>${properties}</w:tblPr><w:tblGrid>${grid}</w:tblGrid>${rows.map(sketchedRow).join("")}</w:tbl>`;
}

function sketchedRow(sketch: string): string {
  const count = (tag: string, signs = "", more = 0) => (signs ? `<w:${tag} w:val="${signs.length / 2 + more}"/>` : "");
  const [, before, inner, after] = /^((?:_ )*)(.*?)((?: _)*)$/.exec(sketch)!;
  const cells = [...inner!.matchAll(/(\S+)((?: <)*)/g)].map(([, text, covered]) => {
    const merge = text === "^" ? "<w:vMerge/>" : "";
    return `<w:tc><w:tcPr>${count("gridSpan", covered, 1)}${merge}</w:tcPr>${p(text!.replace(/^[.^]$/, ""))}</w:tc>`;
  });
  return `<w:tr><w:trPr>${count("gridBefore", before)}${count("gridAfter", after)}</w:trPr>${cells.join("")}</w:tr>`;
}

/** Opens a sketched table. With one letter, the caret is in its cell; with two, the cells between them are selected. */
export async function openTable(sketch: string, letters: string, properties?: string): Promise<TestEditor> {
  const editor = await openEditor(sketchedTable(sketch, properties) + p("end"));
  const cells = [...letters].map((letter) => cellWith(editor, letter));
  if (cells.length > 1) selectRect(rectIncludingMerges(cells));
  else editor.select(`|${letters}`);
  return editor;
}

export function cellWith(editor: TestEditor, text: string): TableCellNode {
  return [...tableIn(editor).meta.metaByCell.values()].find((position) => textOf(position.positionNode) === text)!
    .positionNode;
}

/** Returns the first table of the body. */
export function tableIn({ document }: TestEditor): TableNode {
  return [...nodesBetween(document.head!, document.tail!)].find(TableIdentity.is)!;
}

/** Returns the sketch of the first table, with "|" in the cell of the caret. */
export function sketchOf(editor: TestEditor, { withCaret = true } = {}): string {
  const { meta, grid } = tableIn(editor);
  const { caret } = editorSelection;
  const wordAt = (row: number, column: number) => {
    const position = meta.metaAt(row, column);
    if (!position) return "_";
    const sign = withCaret && caret && cellOf(caret.node) === position.positionNode ? "|" : "";
    return (position.isVisible ? sign : position.colSpan ? "^" : "<") + textOf(position.positionNode) || ".";
  };
  return meta.matrix.map((_, row) => grid!.map((_, column) => wordAt(row, column)).join(" ")).join(" / ");
}

function textOf(cell: TableCellNode): string {
  return caretNodesIn(cell)
    .map((node) => (node as { value?: string }).value)
    .join("")
    .slice(0, -1);
}
