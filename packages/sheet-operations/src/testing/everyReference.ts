/*
 * Builds a workbook fixture whose formulas, ranges and anchors are computed from one layout, so
 * that a call without arguments gives the state before a move and a call with a layout gives the
 * state after it. Small helpers turn a reference such as D6 into the text it has after the move,
 * and the XML templates use them in place of fixed addresses. The templates are grouped by what a
 * cut does to them: some go with the cells, some stay on the first sheet, and some lie on another
 * sheet and point at the cells.
 */
import { absoluteReferenceText, quoteSheetName, shiftFormulaRelative } from "@zorvy/formulas";
import { fromA1Text } from "@zorvy/ranges";
import type { WorkbookFixture } from "@zorvy/workbook/testing";

export interface ReferenceLayout {
  /**
   * Must differ from "Other" and "Target": the sheets are keyed by name, and a later equal key
   * would replace the content of the first sheet.
   */
  readonly name?: string;
  /** The number of rows and columns by which the cells were moved. */
  readonly by?: readonly [number, number];
  /** Whether the cells were cut and pasted into the third sheet. */
  readonly isCut?: boolean;
  /** Whether only some rows or columns were moved. */
  readonly isPartial?: boolean;
}

const BOOK = "xl/workbook.xml";
/**
 * Drawings, comments and form controls stay attached to this part even after a cut, unlike the
 * parts that use homePart.
 */
const FIRST = "xl/worksheets/sheet1.xml";

/**
 * The fallback is empty, so a reference inside is reached only by code that looks into the choice.
 */
const choice = (requires: string, xml: string) =>
  `<mc:AlternateContent><mc:Choice Requires="${requires}">${xml}</mc:Choice><mc:Fallback/></mc:AlternateContent>`;

/**
 * A workbook that has a reference in each kind of element that can contain one. All references lead to cells within
 * D5:J30 of its first sheet.
 */
export function everyReference({
  name = "Data",
  by = [0, 0],
  isCut = false,
  isPartial = false,
}: ReferenceLayout = {}): WorkbookFixture {
  // The sheet on which the cells lie after the move, and therefore the one that references to them
  // must name.
  const home = isCut ? "Target" : name;
  // With by = [2, 1], D6 becomes E8 and D5:F9 becomes E7:G11.
  const at = (ref: string) => shiftFormulaRelative(ref, [0, 0], by);
  // The text is parsed after the shift, so the absolute form already has the new position.
  const far = (ref: string) => absoluteReferenceText(home, fromA1Text(at(ref))!);
  // The pattern is greedy and cuts up to the last "!", so a sheet name that contains one is
  // removed whole.
  const near = (ref: string) => far(ref).replace(/.*!/, "");
  // When cells are cut, these references stay on their sheet, or other code moves them.
  const [down, right] = isCut ? [0, 0] : by;
  // For elements that stay behind on a cut: D7 remains D7, but otherwise shifts like the rest.
  const left = (ref: string) => (isCut ? ref : at(ref));
  // An element left on the first sheet needs the sheet name once its cells are on Target; before
  // that, the plain address is enough.
  const fromLeft = isCut ? far : near;
  // Print titles and page breaks belong to whole rows and columns, so they keep their place when
  // only a part of these moves. Markers and boxes still take the full shift in that case.
  const [lines, columns] = isPartial ? [0, 0] : [down, right];
  // Indexes count from 0 and -1 leaves a side open, so this gives rows 5 to 6 and column D, or
  // rows 7 to 8 and column E with by = [2, 1]. It names the first sheet even after a cut, because
  // the titles don't follow the cells.
  const printTitles = `${absoluteReferenceText(name, [4 + lines, -1, 5 + lines, -1])},${absoluteReferenceText(name, [-1, 3 + columns, -1, 3 + columns])}`;
  // Takes indexes that count from 0, so row 6 and column 5 mean F7. The tag is a parameter because
  // drawings use the xdr prefix here and the anchors within the sheet don't.
  const marker = (tag: string, row: number, col: number) =>
    `<${tag}><xdr:col>${col + right}</xdr:col><xdr:colOff>9525</xdr:colOff><xdr:row>${row + down}</xdr:row><xdr:rowOff>0</xdr:rowOff></${tag}>`;
  // The order is left column, offset, top row, offset, then the same for right and bottom.
  // Unshifted, it runs from column 5, row 6 to column 7, row 9, the same corners as the control's
  // markers.
  const box = `<x:Anchor>${[5 + right, 15, 6 + down, 2, 7 + right, 15, 9 + down, 4].join(", ")}</x:Anchor>`;
  // The relationship id must equal the id of the chart part below, which is attached to the
  // drawing and not to the sheet.
  const frame = `<xdr:graphicFrame><a:graphic><a:graphicData><c:chart r:id="chart"/></a:graphicData></a:graphic></xdr:graphicFrame>`;
  // Covers the forms that a chart reference takes: a single cell, a union in parentheses, a plain
  // range and a formula inside an extension. The pivot source has a file name before the sheet, so
  // the sheet name must be replaced within a longer text.
  const chart = `<c:chartSpace><c:pivotSource><c:name>[a.xlsx]${home}!Pivot</c:name></c:pivotSource><c:chart>
    <c:title><c:tx><c:strRef><c:f>${far("D5")}</c:f></c:strRef></c:tx></c:title><c:plotArea><c:bubbleChart><c:ser>
    <c:xVal><c:numRef><c:f>(${far("D6:D7")},${far("D9")})</c:f></c:numRef></c:xVal>
    <c:bubbleSize><c:numRef><c:f>${far("E6:E8")}</c:f></c:numRef></c:bubbleSize>
    <c:extLst><c:ext uri="labels"><c15:f xmlns:c15="urn:labels">${far("F6:F8")}</c15:f></c:ext></c:extLst>
    </c:ser></c:bubbleChart></c:plotArea></c:chart></c:chartSpace>`;

  // Placed on the sheet where the cells lie, so its formulas can do without a sheet name. It mixes
  // relative and absolute addresses and has a list of two areas; with by = [2, 1], the first rule
  // compares E8 with the absolute H7.
  const onCells = `<protectedRanges><protectedRange name="Open" sqref="${at("D6:E7")} ${at("G9")}"/></protectedRanges>
    <autoFilter ref="${at("D5:F9")}"><filterColumn colId="1"><filters blank="1"/></filterColumn>
      <sortState ref="${at("D6:F9")}"><sortCondition ref="${at("E6:E9")}"/></sortState></autoFilter>
    <sortState ref="${at("H6:I9")}"><sortCondition ref="${at("I6:I9")}"/></sortState>
    <conditionalFormatting sqref="${at("E6:E9")}">
      <cfRule type="expression" priority="1"><formula>${at("D6")}=${near("G5")}</formula></cfRule>
      <cfRule type="iconSet" priority="2"><iconSet><cfvo type="num" val="${near("G6")}"/></iconSet></cfRule></conditionalFormatting>
    <dataValidations><dataValidation sqref="${at("F6:F9")}"><formula1>${at("D6")}</formula1><formula2>${near("G7")}</formula2></dataValidation></dataValidations>
    <tableParts><tablePart r:id="table"/></tableParts>
    <extLst><ext uri="sparklines"><x14:sparklineGroups><x14:sparklineGroup><xm:f>${far("D5:F5")}</xm:f><x14:sparklines>
      <x14:sparkline><xm:f>${far("D6:F6")}</xm:f><xm:sqref>${at("G6")}</xm:sqref></x14:sparkline>
    </x14:sparklines></x14:sparklineGroup></x14:sparklineGroups></ext></extLst>`;
  // Remains on the first sheet in each layout. After a cut the hyperlink keeps its own cell D7,
  // while its location follows E8 to Target, so the two halves of one element behave differently.
  const overCells = `<hyperlinks><hyperlink ref="${left("D7")}" location="${quoteSheetName(home)}!${at("E8")}"/></hyperlinks>
    <scenarios><scenario name="Best"><inputCells r="${left("G9")}" val="1"/></scenario></scenarios>
    <rowBreaks manualBreakCount="1"><brk id="${8 + lines}" man="1"/></rowBreaks><colBreaks><brk id="${6 + columns}"/></colBreaks>
    <drawing r:id="drawing"/><legacyDrawing r:id="shapes"/>
    <controls><control shapeId="2" r:id="control"><controlPr linkedCell="${fromLeft("G8")}">
      <anchor sizeWithCells="1">${marker("from", 6, 5)}${marker("to", 9, 7)}</anchor></controlPr></control></controls>
    <oleObjects>${choice("x14", `<oleObject shapeId="3"><objectPr><anchor>${marker("from", 11, 4)}${marker("to", 12, 6)}</anchor></objectPr></oleObject>`)}</oleObjects>`;
  // These rules lie on Other and apply to fixed cells there; only their formulas follow the move.
  // One formula is relative and the other absolute, both with a sheet name.
  const pointing = `<extLst><ext uri="rules"><x14:conditionalFormattings><x14:conditionalFormatting>
      <x14:cfRule type="expression" priority="1"><xm:f>${quoteSheetName(home)}!${at("D6")}</xm:f></x14:cfRule><xm:sqref>A1:A3</xm:sqref>
    </x14:conditionalFormatting></x14:conditionalFormattings></ext><ext uri="validations"><x14:dataValidations><x14:dataValidation>
      <x14:formula1><xm:f>${far("D6:D9")}</xm:f></x14:formula1><xm:sqref>B1</xm:sqref>
    </x14:dataValidation></x14:dataValidations></ext></extLst>`;
  // Target is the third key of the sheets below, hence sheet3. The table, pivot table and single
  // XML cells must hang from the sheet that has their cells.
  const homePart = isCut ? "xl/worksheets/sheet3.xml" : FIRST;
  // Several places must agree. The first note gives its cell as row 6 and column 4, counted from
  // 0, which is E7 in the comments part, and both shift together. In the name Sum, the reference
  // with [1] leads to another workbook and is left unshifted, although it looks like one to these
  // cells.
  return {
    sheets: { [name]: overCells + (isCut ? "" : onCells), Other: pointing, Target: isCut ? onCells : "" },
    workbook: `<definedNames><definedName name="Sum">SUM(${far("D6:D9")}, ${far("G5")})*1.50+[1]Data!$D$6</definedName>
      <definedName name="_xlnm.Print_Titles" localSheetId="0">${printTitles}</definedName>
      <definedName name="Beside">${quoteSheetName(name)}!XFD1</definedName></definedNames>
      <pivotCaches><pivotCache cacheId="1" r:id="cache"/></pivotCaches>`,
    parts: {
      "xl/tables/table1.xml": {
        content: `<table id="1" displayName="Sales" ref="${at("D20:E24")}" totalsRowCount="1"><autoFilter ref="${at("D20:E23")}"/><tableColumns>
          <tableColumn id="1" name="a"/><tableColumn id="2" name="b"><calculatedColumnFormula>${at("D21")}*${near("G5")}</calculatedColumnFormula></tableColumn>
          </tableColumns></table>`,
        type: "table",
        from: homePart,
        id: "table",
      },
      "xl/pivotTables/pivotTable1.xml": {
        content: `<pivotTableDefinition name="Pivot" cacheId="1"><location ref="${at("H20:J24")}"/></pivotTableDefinition>`,
        type: "pivotTable",
        from: homePart,
      },
      "xl/pivotCache/pivotCacheDefinition1.xml": {
        content: `<pivotCacheDefinition><cacheSource type="worksheet"><worksheetSource sheet="${home}" ref="${at("D5:F9")}"/></cacheSource></pivotCacheDefinition>`,
        type: "pivotCacheDefinition",
        from: BOOK,
        id: "cache",
      },
      "xl/drawings/drawing1.xml": {
        content: `<xdr:wsDr><xdr:twoCellAnchor>${marker("xdr:from", 10, 3)}${marker("xdr:to", 15, 8)}${frame}</xdr:twoCellAnchor>
          <xdr:oneCellAnchor>${marker("xdr:from", 16, 4)}<xdr:grpSp><xdr:sp textlink="${fromLeft("G5")}"/></xdr:grpSp></xdr:oneCellAnchor>
          ${choice("a14", `<xdr:twoCellAnchor editAs="oneCell">${marker("xdr:from", 6, 5)}${marker("xdr:to", 9, 7)}</xdr:twoCellAnchor>`)}</xdr:wsDr>`,
        type: "drawing",
        from: FIRST,
        id: "drawing",
      },
      "xl/charts/chart1.xml": { content: chart, type: "chart", from: "xl/drawings/drawing1.xml", id: "chart" },
      "xl/comments1.xml": {
        content: `<comments><authors><author>Борис</author></authors><commentList><comment ref="${left("E7")}" authorId="0"/></commentList></comments>`,
        type: "comments",
        from: FIRST,
      },
      "xl/threadedComments/threadedComment1.xml": {
        content: `<sc:ThreadedComments><sc:threadedComment ref="${left("F8")}" id="thread"/></sc:ThreadedComments>`,
        type: "threadedComments",
        from: FIRST,
      },
      "xl/drawings/vmlDrawing1.vml": {
        content: `<xml xmlns:v="urn:schemas-microsoft-com:vml" xmlns:x="urn:schemas-microsoft-com:office:excel">
          <v:shape><x:ClientData ObjectType="Note">${box}<x:Row>${6 + down}</x:Row><x:Column>${4 + right}</x:Column></x:ClientData></v:shape>
          <v:shape><x:ClientData ObjectType="Drop">${box}<x:FmlaLink>${fromLeft("G8")}</x:FmlaLink></x:ClientData></v:shape>
          <v:roundrect><x:ClientData ObjectType="Note">${box}<x:Row>${7 + down}</x:Row><x:Column>${5 + right}</x:Column></x:ClientData></v:roundrect>
          <v:group><v:group><v:rect><x:ClientData ObjectType="Checkbox">${box}<x:FmlaLink>${fromLeft("G8")}</x:FmlaLink></x:ClientData></v:rect>
            <v:rect><x:ClientData ObjectType="Group"/></v:rect></v:group></v:group></xml>`,
        type: "vmlDrawing",
        from: FIRST,
        id: "shapes",
      },
      "xl/tables/tableSingleCells1.xml": {
        content: `<singleXmlCells><singleXmlCell id="1" r="${at("I6")}" connectionId="0"/></singleXmlCells>`,
        type: "tableSingleCells",
        from: homePart,
      },
      "xl/ctrlProps/ctrlProp1.xml": {
        content: `<x14:formControlPr fmlaRange="${fromLeft("D6:D9")}"/>`,
        type: "controlProperties",
        from: FIRST,
        id: "control",
      },
    },
  };
}
