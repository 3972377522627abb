/*
 * Builds a large, varied workbook for tests by replacing parts of a blank one. `rowAt` computes
 * each cell from its row and column alone, so equal arguments give equal cells. The cells refer by
 * index to the formats in `styles` and to the 500 shared strings, so these three have to be
 * changed together.
 */
import { cellText } from "@zorvy/ranges";
import { unzipSync, zipSync } from "fflate";

const COLUMNS = 20;

/**
 * The `s` of a cell is a position in `cellXfs`: 1 is bold on a fill, 2 an amount, 3 a date, 4 a
 * percentage and 5 centred text. New formats belong at the end, or the existing cells change their
 * looks. The first two fills are reserved by the file format, so the own one has index 2.
 */
const styles = `<numFmts count="1"><numFmt numFmtId="164" formatCode="#,##0.00\\ &quot;₽&quot;;[Red]\\-#,##0.00\\ &quot;₽&quot;"/></numFmts>
  <fonts count="3"><font><sz val="11"/><name val="Calibri"/></font><font><b/><sz val="11"/><name val="Calibri"/></font>
  <font><i/><sz val="10"/><color rgb="FF1F4E79"/><name val="Arial"/></font></fonts>
  <fills count="3"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill>
  <fill><patternFill patternType="solid"><fgColor rgb="FFFFF2CC"/></patternFill></fill></fills>
  <borders count="2"><border/><border><left style="thin"><color auto="1"/></left><right style="thin"><color auto="1"/></right>
  <top style="thin"><color auto="1"/></top><bottom style="thin"><color auto="1"/></bottom></border></borders>
  <cellStyleXfs count="1"><xf/></cellStyleXfs>
  <cellXfs count="6"><xf/><xf fontId="1" fillId="2" borderId="1"/><xf numFmtId="164"/><xf numFmtId="14" fontId="2"/>
  <xf numFmtId="10" borderId="1"/><xf fontId="2"><alignment horizontal="center"/></xf></cellXfs>
  <cellStyles count="1"><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles>`;

/** Returns a row with numbers, dates, percentages, texts and formulas in different fonts, colours and borders. */
function rowAt(row: number): string {
  const cells = Array.from({ length: COLUMNS }, (_, col) => {
    // Row 0 and column 1 give 104,729 % 100,003 = 4726, which becomes the amount 47.26 - 300 =
    // -252.74. Amounts range from -300 to 700.02, so the red format for negative ones is used too.
    const [place, value] = [cellText(row, col), (row * 7919 + col * 104_729) % 100_003];
    // A cell of type "s" holds an index of a shared string, so the remainder must stay below their
    // number.
    if (col % 5 === 0) return `<c r="${place}" s="${col ? 5 : 1}" t="s"><v>${value % 500}</v></c>`;
    if (col % 5 === 1) return `<c r="${place}" s="2"><v>${value / 100 - 300}</v></c>`;
    if (col % 5 === 2) return `<c r="${place}" s="3"><v>${40_000 + (value % 5000)}</v></c>`;
    if (col % 5 === 3) return `<c r="${place}" s="4"><v>${value / 100_003}</v></c>`;
    // The formula doubles the amount three columns to the left: E1 contains `B1*2`.
    return `<c r="${place}"><f>${cellText(row, col - 3)}*2</f><v>${value / 50}</v></c>`;
  });
  return `<row r="${row + 1}">${cells.join("")}</row>`;
}

/**
 * Returns a workbook with this many rows of twenty cells on each of its two sheets. `views` is inserted before the
 * cells of the first one.
 */
export async function makeFormattedWorkbook(rows: number, rowsOfSecond: number, views = ""): Promise<Uint8Array> {
  const namespace = 'xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"';
  // Loaded on demand, because it takes long and most window tests don't need it.
  const { workbookFile } = await import("@zorvy/workbook/testing");
  const blank = unzipSync(
    await workbookFile({ sheets: { Данные: "<sheetData/>", Итоги: "<sheetData/>" }, strings: [] }),
  );
  // `views` has its own default here, so the second sheet gets none.
  const sheetOf = (count: number, views = "") => {
    const rows = Array.from({ length: count }, (_, row) => rowAt(row)).join("");
    return Buffer.from(`<worksheet ${namespace}>${views}<sheetData>${rows}</sheetData></worksheet>`);
  };
  const strings = Array.from({ length: 500 }, (_, at) => `<si><t>Оплата № ${at}</t></si>`).join("");
  return zipSync(
    {
      ...blank,
      "xl/worksheets/sheet1.xml": sheetOf(rows, views),
      "xl/worksheets/sheet2.xml": sheetOf(rowsOfSecond),
      "xl/sharedStrings.xml": Buffer.from(`<sst ${namespace} count="500" uniqueCount="500">${strings}</sst>`),
      "xl/styles.xml": Buffer.from(`<styleSheet ${namespace}>${styles}</styleSheet>`),
    },
    { level: 3 },
  );
}
