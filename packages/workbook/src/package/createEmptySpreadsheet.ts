/*
 * Builds the archive of a workbook with one blank sheet from XML texts that are keyed by their
 * path in the package. `makeParts` puts the parts together with translated names, and
 * `createEmptySpreadsheet` packs them. The parts refer to each other by path, relationship id and
 * index, so a change to one often needs a matching change in another. `defaultStyles` also serves
 * the reader, which parses it when an opened file has no styles.
 */
import {
  archiveOfParts,
  contentTypes,
  contentTypeTable,
  defaultTheme,
  packageRelationships,
  relationshipsPart,
  relationshipTypes,
  spreadsheetContentTypes,
} from "@zorvy/core-contracts";
import { createMessages } from "@zorvy/i18n";

/**
 * The ids are zero-based positions in the lists of `defaultStyles`, so each 0 picks the first
 * font, fill or border; number format 0 is built in and needs no entry. The named style and the
 * cell format share this text, and only the latter adds `xfId`, which points to the former.
 * Another font at the front of the list would change the look of every unformatted cell.
 */
const format = 'numFmtId="0" fontId="0" fillId="0" borderId="0"';

/** The styles of a new workbook, and of a file without styles. */
export const defaultStyles = `
  <s:styleSheet>
    <s:fonts count="1">
      <s:font><s:sz val="10"/><s:color theme="1"/><s:name val="Arimo"/><s:family val="2"/></s:font>
    </s:fonts>
    <s:fills count="2">
      <s:fill><s:patternFill patternType="none"/></s:fill>
      <s:fill><s:patternFill patternType="gray125"/></s:fill>
    </s:fills>
    <s:borders count="1">
      <s:border><s:left/><s:right/><s:top/><s:bottom/><s:diagonal/></s:border>
    </s:borders>
    <s:cellStyleXfs count="1"><s:xf ${format}/></s:cellStyleXfs>
    <s:cellXfs count="1"><s:xf ${format} xfId="0"/></s:cellXfs>
    <s:cellStyles count="1">
      <s:cellStyle name="Обычный" xfId="0" builtinId="0" customBuiltin="1"/>
    </s:cellStyles>
  </s:styleSheet>`;

/**
 * These texts are inserted into XML without escaping here, `first_sheet` also into an attribute,
 * so a translation must not contain `&`, `<` or a double quote. `first_sheet` must also be allowed
 * as a sheet name, which means at most 31 characters and no brackets, slashes, colons, question
 * marks or asterisks.
 */
const { t } = createMessages({
  sheets: { ru: "Листы", en: "Worksheets", tr: "Çalışma sayfaları", kk: "Парақтар" },
  first_sheet: { ru: "Лист1", en: "Sheet1", tr: "Sayfa1", kk: "Парақ1" },
});

/**
 * A function, so that the texts are looked up for each new workbook and not once on import. The
 * entries for the sheet have to agree: `rId1` in the workbook is the key of its relationship,
 * whose target is relative to `xl/`, and the full path needs a content type. The 1 in
 * `HeadingPairs` and the size of `TitlesOfParts` count the sheets, so a second sheet would make
 * both 2.
 */
const makeParts = () => ({
  "[Content_Types].xml": contentTypeTable({
    "xl/workbook.xml": spreadsheetContentTypes.workbook,
    "xl/worksheets/sheet1.xml": spreadsheetContentTypes.worksheet,
    "xl/theme/theme1.xml": contentTypes.theme,
    "xl/styles.xml": spreadsheetContentTypes.styles,
    "docProps/core.xml": contentTypes.coreProperties,
    "docProps/app.xml": contentTypes.extendedProperties,
  }),
  "_rels/.rels": packageRelationships("xl/workbook.xml"),
  "xl/workbook.xml": `
    <s:workbook mc:Ignorable="qix">
      <s:workbookPr/>
      <s:bookViews>
        <s:workbookView xWindow="3160" yWindow="2260" windowWidth="28240" windowHeight="17240"/>
      </s:bookViews>
      <s:sheets><s:sheet name="${t("first_sheet")}" sheetId="1" r:id="rId1"/></s:sheets>
      <s:calcPr calcId="181029"/>
    </s:workbook>`,
  "xl/_rels/workbook.xml.rels": relationshipsPart({
    rId3: [relationshipTypes.styles, "styles.xml"],
    rId2: [relationshipTypes.theme, "theme/theme1.xml"],
    rId1: [relationshipTypes.worksheet, "worksheets/sheet1.xml"],
  }),
  "xl/worksheets/sheet1.xml": `
    <s:worksheet>
      <s:dimension ref="A1"/>
      <s:sheetViews><s:sheetView tabSelected="1" workbookViewId="0"/></s:sheetViews>
      <s:sheetFormatPr baseColWidth="13" defaultColWidth="13.4" defaultRowHeight="14.25" customHeight="1"/>
      <s:sheetData/>
    </s:worksheet>`,
  "xl/theme/theme1.xml": defaultTheme(),
  "xl/styles.xml": defaultStyles,
  "docProps/core.xml": `
    <cp:coreProperties>
      <dc:creator/>
      <cp:lastModifiedBy/>
      <dcterms:created xsi:type="dcterms:W3CDTF"/>
      <dcterms:modified xsi:type="dcterms:W3CDTF"/>
    </cp:coreProperties>`,
  "docProps/app.xml": `
    <ep:Properties>
      <ep:Application>Lumoko Fendra</ep:Application>
      <ep:DocSecurity>0</ep:DocSecurity>
      <ep:ScaleCrop>false</ep:ScaleCrop>
      <ep:HeadingPairs>
        <vt:vector size="2" baseType="variant">
          <vt:variant><vt:lpstr>${t("sheets")}</vt:lpstr></vt:variant>
          <vt:variant><vt:i4>1</vt:i4></vt:variant>
        </vt:vector>
      </ep:HeadingPairs>
      <ep:TitlesOfParts><vt:vector size="1" baseType="lpstr"><vt:lpstr>${t("first_sheet")}</vt:lpstr></vt:vector></ep:TitlesOfParts>
      <ep:Company/>
      <ep:LinksUpToDate>false</ep:LinksUpToDate>
      <ep:SharedDoc>false</ep:SharedDoc>
      <ep:HyperlinksChanged>false</ep:HyperlinksChanged>
      <ep:AppVersion>1.0000</ep:AppVersion>
    </ep:Properties>`,
});

/** Returns the file of a new workbook with one empty sheet. The first save sets the dates. */
export function createEmptySpreadsheet(): Promise<Uint8Array> {
  return archiveOfParts(makeParts());
}
