/*
 * Builds the XML of a new text document as a map from part paths to text. The language only
 * reaches the styles and the settings; everything else is the same for each document. The XML here
 * uses namespace prefixes without declaring them, so whoever parses the parts has to add the
 * declarations to each root element. Paths, content types and relationships must agree: a part
 * that is renamed in the map also has to be renamed where the others refer to it. Relationship
 * targets are relative to the folder of their source, so "styles.xml" means "word/styles.xml", and
 * "../customXml/item1.xml" means "customXml/item1.xml".
 */
import {
  contentTypes,
  contentTypeTable,
  defaultTheme,
  documentContentTypes,
  packageRelationships,
  relationshipsPart,
  relationshipTypes,
} from "@zorvy/core-contracts";
import { namespaceByPrefix } from "@zorvy/ooxml-transformer";
import { latentStyles } from "./latentStyles.ts";

/**
 * With the "auto" rule, `w:line` counts in 240ths of a line, so 276 is a line spacing of 1.15.
 * With an exact rule, the same number would mean 13.8 points. The document defaults and the Normal
 * style share this element, so they can't drift apart.
 */
const spacing = '<w:spacing w:line="276" w:before="0" w:after="0" w:lineRule="auto"/>';

/**
 * The language is the one for Latin text; those for East Asian and right-to-left text are fixed.
 * Font sizes are in half-points, so 22 means 11 points. `mc:Ignorable` has to name `w14` because
 * of the ligatures element: programs that don't know this extension then skip it instead of
 * rejecting the part. The latent styles must stay between the defaults and the first style, where
 * the schema expects them.
 */
const makeStyles = (language: string) => `
  <w:styles mc:Ignorable="w14">
    <w:docDefaults>
      <w:pPrDefault><w:pPr>${spacing}</w:pPr></w:pPrDefault>
      <w:rPrDefault>
        <w:rPr>
          <w:rFonts w:ascii="Arimo" w:hAnsi="Arimo" w:cs="Arimo"/>
          <w:sz w:val="22"/>
          <w:szCs w:val="22"/>
          <w:lang w:val="${language}" w:eastAsia="en-US" w:bidi="ar-SA"/>
          <w14:ligatures w14:val="standardContextual"/>
        </w:rPr>
      </w:rPrDefault>
    </w:docDefaults>
    ${latentStyles}
    <w:style w:type="paragraph" w:default="1" w:styleId="a">
      <w:name w:val="Normal"/>
      <w:qFormat/>
      <w:pPr>${spacing}</w:pPr>
      <w:rPr><w:rFonts w:hAnsi="Arimo"/><w:sz w:val="22"/><w:szCs w:val="22"/></w:rPr>
    </w:style>
    <w:style w:type="character" w:default="1" w:styleId="a0">
      <w:name w:val="Default Paragraph Font"/>
      <w:uiPriority w:val="1"/>
      <w:semiHidden/>
      <w:unhideWhenUsed/>
    </w:style>
    <w:style w:type="numbering" w:default="1" w:styleId="a2">
      <w:name w:val="No List"/>
      <w:uiPriority w:val="99"/>
      <w:semiHidden/>
      <w:unhideWhenUsed/>
    </w:style>
  </w:styles>`;

/**
 * The keys are written to the file as they are, so they must keep the exact spelling that Word
 * uses. Mode 15 is that of Word 2013 and later; with a lower one, Word shows the document in
 * Compatibility Mode.
 */
const compatibility = {
  compatibilityMode: 15,
  overrideTableStyleFontSizeAndJustification: 1,
  enableOpenTypeFeatures: 1,
  doNotFlipMirrorIndents: 1,
  differentiateMultirowTableHeaders: 1,
  useWord2013TrackBottomHyphenation: 0,
};
/**
 * For example, `compatibilityMode: 15` becomes a `w:compatSetting` with the name
 * "compatibilityMode" and the value "15". The `w:uri` is part of the setting's identity and not an
 * address that is loaded.
 */
const compatibilitySettings = Object.entries(compatibility).map(
  ([name, value]) =>
    `<w:compatSetting w:name="${name}" w:uri="http://schemas.microsoft.com/office/word" w:val="${value}"/>`,
);

/**
 * The first id is also written as the root. The ids that the paragraph and the section of the
 * empty document carry are all in this list, so a change to one of them has to be made in both
 * places.
 */
const revisionIds = ["000744F8", "003E661C", "006531B6", "007A3B62", "00A350CE", "00CB5903"];

/**
 * The schema prescribes the order of these elements, so a new setting has to be inserted at its
 * proper place and not just at the end. `mc:Ignorable` covers the two `w15` elements. Distances
 * are in twentieths of a point: the tab stop of 720 is half an inch, and the wrap indent of 1440
 * is an inch.
 */
const makeSettings = (language: string) => `
  <w:settings mc:Ignorable="w15">
    <w:zoom w:percent="100"/>
    <w:proofState w:grammar="clean"/>
    <w:defaultTabStop w:val="720"/>
    <w:characterSpacingControl w:val="doNotCompress"/>
    <w:compat>${compatibilitySettings.join("")}</w:compat>
    <w:rsids>
      <w:rsidRoot w:val="${revisionIds[0]}"/>
      ${revisionIds.map((id) => `<w:rsid w:val="${id}"/>`).join("")}
    </w:rsids>
    <m:mathPr>
      <m:mathFont m:val="Cambria Math"/>
      <m:brkBin m:val="before"/>
      <m:brkBinSub m:val="--"/>
      <m:smallFrac m:val="0"/>
      <m:dispDef/>
      <m:lMargin m:val="0"/>
      <m:rMargin m:val="0"/>
      <m:defJc m:val="centerGroup"/>
      <m:wrapIndent m:val="1440"/>
      <m:intLim m:val="subSup"/>
      <m:naryLim m:val="undOvr"/>
    </m:mathPr>
    <w:themeFontLang w:val="${language}"/>
    <w:clrSchemeMapping w:bg1="light1" w:t1="dark1" w:bg2="light2" w:t2="dark2" w:accent1="accent1" w:accent2="accent2"
      w:accent3="accent3" w:accent4="accent4" w:accent5="accent5" w:accent6="accent6" w:hyperlink="hyperlink"
      w:followedHyperlink="followedHyperlink"/>
    <w:shapeDefaults>
      <o:shapedefaults v:ext="edit" spidmax="1026"/>
      <o:shapelayout v:ext="edit"><o:idmap v:ext="edit" data="1"/></o:shapelayout>
    </w:shapeDefaults>
    <w:decimalSymbol w:val=","/>
    <w:listSeparator w:val=";"/>
    <w15:chartTrackingRefBased/>
    <w15:docId w15:val="{9461E328-93DC-9D4C-AD02-F8EA458366DF}"/>
  </w:settings>`;

/**
 * A fragment without a root of its own, to be placed inside the theme by `defaultTheme`. Its
 * elements follow the order that the schema gives for the end of a theme.
 */
const themeExtensions = `
  <a:objectDefaults/>
  <a:extraClrSchemeLst/>
  <a:extLst>
    <a:ext uri="{05A4C25C-085E-4340-85A3-A5531E510DB2}">
      <thm15:themeFamily name="Office Theme" id="{62F939B6-93AF-4DB8-9C6B-D6C7DFDC589F}"
        vid="{4A3C46E8-61CC-4603-A589-7422A47A8E4A}"/>
    </a:ext>
  </a:extLst>`;

/**
 * Attributes that the paragraph and the section have in common. Each of them adds others of its
 * own, which must not be repeated here, because XML forbids an attribute to occur twice in an
 * element.
 */
const revision = 'w:rsidR="006531B6" w:rsidRPr="007A3B62"';

/**
 * Returns the parts of a new text document: one empty paragraph on an A4 page. The times are added by the first save.
 */
export const emptyDocument = (language: string) => ({
  "[Content_Types].xml": contentTypeTable({
    "word/document.xml": documentContentTypes.document,
    "customXml/itemProps1.xml": contentTypes.customXmlProperties,
    "word/styles.xml": documentContentTypes.styles,
    "word/settings.xml": documentContentTypes.settings,
    "word/webSettings.xml": documentContentTypes.webSettings,
    "word/fontTable.xml": documentContentTypes.fontTable,
    "word/theme/theme1.xml": contentTypes.theme,
    "docProps/core.xml": contentTypes.coreProperties,
    "docProps/app.xml": contentTypes.extendedProperties,
  }),
  "_rels/.rels": packageRelationships("word/document.xml"),
  "word/document.xml": `
    <w:document>
      <w:body>
        <w:p ${revision} w:rsidRDefault="006531B6" w:rsidP="00A350CE"/>
        <w:sectPr ${revision} w:rsidSect="007A3B62">
          <w:pgSz w:w="11907" w:h="16840"/>
          <w:pgMar w:top="1134" w:right="851" w:bottom="1134" w:left="1701" w:header="709" w:footer="709" w:gutter="0"/>
          <w:cols w:space="708"/>
          <w:docGrid w:linePitch="360"/>
        </w:sectPr>
      </w:body>
    </w:document>`,
  "word/_rels/document.xml.rels": relationshipsPart({
    rId3: [relationshipTypes.settings, "settings.xml"],
    rId2: [relationshipTypes.styles, "styles.xml"],
    rId1: [`${namespaceByPrefix.get("r")}/customXml`, "../customXml/item1.xml"],
    rId6: [relationshipTypes.theme, "theme/theme1.xml"],
    rId5: [relationshipTypes.fontTable, "fontTable.xml"],
    rId4: [relationshipTypes.webSettings, "webSettings.xml"],
  }),
  "word/theme/theme1.xml": defaultTheme(themeExtensions),
  "word/settings.xml": makeSettings(language),
  "customXml/item1.xml": `
    <bibliography:Sources SelectedStyle="/APASixthEditionOfficeOnline.xsl" StyleName="APA" Version="6"/>`,
  "customXml/itemProps1.xml": `
    <customXml:datastoreItem customXml:itemID="{18266FF8-31FE-0E4B-8F97-0718C7B8FEEC}">
      <customXml:schemaRefs>
        <customXml:schemaRef customXml:uri="${namespaceByPrefix.get("bibliography")}"/>
      </customXml:schemaRefs>
    </customXml:datastoreItem>`,
  "word/styles.xml": makeStyles(language),
  "word/webSettings.xml": '<w:webSettings mc:Ignorable="qix"><w:optimizeForBrowser/><w:allowPNG/></w:webSettings>',
  "word/fontTable.xml": `
    <w:fonts>
      <w:font w:name="Arimo">
        <w:panose1 w:val="020B0604020202020204"/>
        <w:charset w:val="00"/>
        <w:family w:val="swiss"/>
        <w:pitch w:val="variable"/>
        <w:sig w:usb0="E0002AFF" w:usb1="C0007843" w:usb2="00000000" w:usb3="00000000" w:csb0="000001FF"
          w:csb1="00000000"/>
      </w:font>
    </w:fonts>`,
  "docProps/core.xml": `
    <cp:coreProperties>
      <dc:title/>
      <dc:subject/>
      <dc:creator/>
      <cp:keywords/>
      <dc:description/>
      <cp:lastModifiedBy/>
      <cp:revision>1</cp:revision>
      <dcterms:created xsi:type="dcterms:W3CDTF"/>
      <dcterms:modified xsi:type="dcterms:W3CDTF"/>
    </cp:coreProperties>`,
  "docProps/app.xml": `
    <ep:Properties>
      <ep:Template>Normal.dotx</ep:Template>
      <ep:TotalTime>0</ep:TotalTime>
      <ep:Pages>1</ep:Pages>
      <ep:Words>0</ep:Words>
      <ep:Characters>0</ep:Characters>
      <ep:Application>Lumoko Scrivo</ep:Application>
      <ep:DocSecurity>0</ep:DocSecurity>
      <ep:Lines>0</ep:Lines>
      <ep:Paragraphs>0</ep:Paragraphs>
      <ep:ScaleCrop>false</ep:ScaleCrop>
      <ep:Company/>
      <ep:LinksUpToDate>false</ep:LinksUpToDate>
      <ep:CharactersWithSpaces>0</ep:CharactersWithSpaces>
      <ep:SharedDoc>false</ep:SharedDoc>
      <ep:HyperlinksChanged>false</ep:HyperlinksChanged>
      <ep:AppVersion>1.0000</ep:AppVersion>
    </ep:Properties>`,
  "customXml/_rels/item1.xml.rels": relationshipsPart({
    rId1: [relationshipTypes.customXmlProps, "itemProps1.xml"],
  }),
});
