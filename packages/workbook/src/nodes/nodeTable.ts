import type { TypeName } from "@zorvy/xsd-types";

type Assumed = string | number | boolean;

/**
 * How the nodes of a type differ from the default, which is: a field for each attribute and each single child, an array
 * for each repeatable child, all with the names of the file, and the text in `v_`. Here, children are referred to by
 * their names in the file, and a string can contain several, separated by spaces.
 */
export interface NodeLine {
  /**
   * Fields with other names than in the file. If an attribute and a child have the same name, this applies to the
   * child.
   */
  readonly names?: Readonly<Record<string, string>>;
  /**
   * Children with only a `val`, which is stored directly. The value is the default for a missing `val`, or `null` if it
   * is required.
   */
  readonly values?: Readonly<Record<string, string | number | boolean | null>>;
  /** Children that the schema allows to repeat only because their order is free. */
  readonly single?: string;
  /** Repeated children that are equivalent to a single one with all their items. */
  readonly joined?: string;
  /**
   * The name of an array with all other repeatable children, for types in which their order matters. Its items have
   * their kind in `t_`.
   */
  readonly mixed?: string;
  /** A `StringList`, whose items are strings unless they have more than a `t`. */
  readonly texts?: string;
  /**
   * Fields that every node has. If the file has no such child, they are empty, and empty ones aren't written. For
   * fields in `values`, the default is stored and written.
   */
  readonly always?: string;
  /** Fields that contain the root of another part or, with "[]", an array of roots. */
  readonly parts?: Readonly<Record<string, TypeName | `${TypeName}[]`>>;
  /** Fields that aren't written as elements, with their TypeScript types. */
  readonly held?: Readonly<Record<string, string>>;
  /** Set if `count` isn't the length of the node's array. */
  readonly keepsCount?: true;
  /** The default values of a new node. They aren't added to nodes that are read. */
  readonly defaults?: Readonly<Record<string, unknown>>;
  /**
   * Values that are added to every node without them, even to those that are read, because other programs require these
   * attributes. For a child, they are given as a record.
   */
  readonly assumes?: Readonly<Record<string, Assumed | Readonly<Record<string, Assumed>>>>;
}

const flags = { b: true, i: true, strike: true, condense: true, extend: true, outline: true, shadow: true };
const look = { ...flags, u: "single", vertAlign: null, sz: null, family: null, charset: null, scheme: null };
const picture = { content: "AssetStub | EmbeddedStub", contentType: "string", contentExtension: "string" };
const color: NodeLine = { single: "alpha", mixed: "colorTransforms" };
const items: NodeLine = { mixed: "items" };
const drawnPicture: NodeLine = { assumes: { spPr: { bwMode: "auto" } } };
const caption: NodeLine = { values: { overlay: true }, defaults: { overlay: false } };
const uncompared = { name: "ExcludeFromCalcComparison", value: true };
/** The keys of rich values that don't contain data. */
const reservedKeys = [
  { name: "_Self", flag: [{ name: "ExcludeFromFile", value: true }, uncompared] },
  ..."DisplayString Flags Format SubLabel Attribution Icon Display CanonicalPropertyNames ClassificationId"
    .split(" ")
    .map((name) => ({ name: `_${name}`, flag: [uncompared] })),
];
const vmlShape = { single: "fill stroke shadow path textbox", names: { path: "pathElement" } };

/** After a change, run `npm run types` to update the types of the nodes. */
export const nodeTable: { readonly [Name in TypeName]?: NodeLine } = {
  // Workbook
  "s:CT_Workbook": { always: "sheets definedNames" },
  "s:CT_Sheet": {
    parts: { chartsheet: "s:CT_Chartsheet" },
    held: { unsupportedSheet_: "boolean" },
    defaults: { name: "", sheetId: 1, state: "visible" },
  },
  "s:CT_ExternalReference": { parts: { externalLink: "s:CT_ExternalLink" } },
  "s:CT_CustomWorkbookView": { defaults: { name: "", guid: "", windowWidth: -1, windowHeight: -1, activeSheetId: -1 } },

  // Sheets
  "s:CT_Worksheet": {
    joined: "cols",
    always: `sheetViews cols sheetData autoFilter sortState mergeCells dataValidations hyperlinks drawing legacyDrawing
      tableParts extLst comments threadedComments`,
    parts: {
      comments: "s:CT_Comments",
      threadedComments: "sc:CT_ThreadedComments",
      pivotTables: "s:CT_pivotTableDefinition[]",
      singleXmlCells: "s:CT_SingleXmlCells",
    },
    held: { external_: "boolean" },
  },
  "s:CT_Cell": {
    held: {
      spillRoot: "string",
      ai: "string",
      aiUuid: "string",
      importRangeUuid: "string",
      zorvyVm: "string",
      potentialImplicitIntersection: "boolean",
      errorType: "string",
      isBoldByFilter: "boolean",
    },
  },
  "s:CT_CellFormula": {
    held: {
      aiSpill: "readonly (readonly string[])[]",
      inputSignature: "string",
      importRangeError: "string",
      validation_: "boolean",
      isMiscounted_: "boolean",
      takenFormat_: "string",
    },
  },
  "s:CT_Pane": { defaults: { state: "frozen", activePane: "topLeft" } },
  "s:CT_ProtectedRange": { names: { securityDescriptor: "securityDescriptorChild" } },
  "s:CT_Hyperlink": { held: { target: "string" } },
  "s:CT_AutoFilter": { always: "sortState" },
  "s:CT_ConditionalFormatting": { names: { cfRule: "ruleList" } },
  "s:CT_CfRule": { names: { formula: "formulaList" } },
  "s:CT_ColorScale": { names: { cfvo: "conditionalFormattingValueObject" } },
  "s:CT_TablePart": { parts: { table: "s:CT_Table" } },
  "s:CT_Comments": { always: "authors commentList" },
  "s:CT_Comment": { defaults: { authorId: 0 } },

  "x14:CT_SlicerRef": { parts: { slicers: "x14:CT_Slicers" } },
  "x14:CT_SlicerCache": { parts: { slicerCacheDefinition: "x14:CT_SlicerCacheDefinition" } },

  // Strings, styles and metadata
  "s:CT_Sst": { texts: "si", keepsCount: true },
  "s:CT_RElt": { always: "t" },
  "s:CT_RPrElt": { values: { ...look, rFont: null }, single: "color" },
  "s:CT_Font": { values: { ...look, name: null }, single: "color" },
  "s:CT_Stylesheet": { always: "numFmts fonts fills borders cellStyleXfs cellXfs cellStyles dxfs" },
  "s:CT_GradientFill": { defaults: { type: "linear" } },
  "s:CT_Metadata": { always: "metadataTypes cellMetadata valueMetadata" },
  "xrvr:CT_RichValueRelRelationship": { held: picture },
  "rd2:CT_RichValueTypesInfo": { defaults: { global: { keyFlags: { key: reservedKeys } } } },
  "qix:CT_CellPicture": { held: picture },

  // Drawings
  "s:CT_Drawing": { parts: { wsDr: "xdr:CT_Drawing" }, always: "wsDr" },
  "xdr:CT_Drawing": { mixed: "anchors" },
  "xdr:CT_GroupShape": { mixed: "objects" },
  "xdr:CT_Picture": drawnPicture,
  "pic:CT_Picture": drawnPicture,
  "xdr:CT_GraphicalObjectFrame": { defaults: { macro: "" } },
  "a:CT_NonVisualDrawingProps": { defaults: { id: 0, name: "" } },
  "a:CT_GraphicalObjectData": {
    names: { chart: "chartReference", pic: "picture" },
    parts: { chartSpace: "c:CT_ChartSpace" },
  },
  "a:CT_Blip": { mixed: "effects", held: picture },
  "a:CT_SRgbColor": color,
  "a:CT_SchemeColor": color,
  "a:CT_PresetColor": color,
  "a:CT_SystemColor": color,
  "a:CT_ScRgbColor": color,
  "a:CT_HslColor": {
    ...color,
    single: "alpha hue sat lum",
    names: { hue: "hueElement", sat: "satElement", lum: "lumElement" },
  },
  "a:CT_FillStyleList": { mixed: "fills" },
  "a:CT_BackgroundFillStyleList": { mixed: "fills" },
  "a:CT_TextBody": { always: "bodyPr", defaults: { bodyPr: {} } },
  "a:CT_TextBodyProperties": { defaults: { lIns: 0, tIns: 0, rIns: 0, bIns: 0 } },
  "a:CT_TextParagraph": { mixed: "runs" },
  "a:CT_RegularTextRun": { always: "t" },
  "a:CT_TableCell": { defaults: { txBody: { p: [{ runs: [{ t_: "a_r" }] }] } } },
  "p:CT_Shape": { defaults: { spPr: {}, txBody: {} } },
  "p:CT_Connector": { defaults: { spPr: {} } },
  "p:CT_HeaderFooter": { assumes: { dt: true, ftr: true, hdr: true, sldNum: true } },

  // Charts
  "c:CT_RelId": { names: { id: "r_id" } },
  "c:CT_Title": caption,
  "c:CT_Legend": caption,
  "c:CT_ManualLayout": { values: { x: null, y: null, w: null, h: null } },
  "c:CT_Marker": { values: { size: 5 } },
  "c:CT_LineChart": { values: { marker: true } },
  "c:CT_PieChart": { values: { firstSliceAng: 0 } },
  "c:CT_DoughnutChart": { values: { firstSliceAng: 0, holeSize: 50 }, always: "holeSize" },
  "c:CT_ScatterChart": { values: { scatterStyle: "marker" }, always: "scatterStyle" },

  // Note boxes and controls
  "s:CT_LegacyDrawing": { parts: { vml: "v:CT_Part" }, always: "vml" },
  "s:CT_Control": { parts: { formControlPr: "x14:CT_FormControlPr" } },
  "v:CT_Part": { single: "shapelayout", names: { shape: "shapes", shapetype: "shapetypes" } },
  "v:CT_Shape": { single: `${vmlShape.single} ClientData`, names: { ...vmlShape.names, ClientData: "clientData" } },
  "v:CT_Shapetype": vmlShape,
  "x:CT_ClientData": {
    single: "MoveWithCells SizeWithCells Anchor AutoFill Row Column Visible FmlaLink FmlaRange",
    names: {
      MoveWithCells: "moveWithCells",
      SizeWithCells: "sizeWithCells",
      Anchor: "anchor",
      AutoFill: "autoFill",
      Row: "row",
      Column: "column",
      Visible: "visible",
      FmlaLink: "fmlaLink",
      FmlaRange: "fmlaRange",
    },
  },

  // Pivot tables
  "s:CT_PivotCache": { parts: { definition: "s:CT_PivotCacheDefinition" } },
  "s:CT_CacheSource": { defaults: { type: "worksheet" } },
  "s:CT_SharedItems": { ...items, keepsCount: true },
  "s:CT_GroupItems": items,
  "s:CT_PCDSDTCEntries": items,
  "s:CT_Record": { mixed: "records" },
  "s:CT_Set": { keepsCount: true },
  "s:CT_DataField": { assumes: { fld: 0 } },
  "s:CT_ConditionalFormat": { assumes: { priority: 0 }, always: "pivotAreas" },
  "s:CT_PivotFilter": { assumes: { fld: 0, id: 0, type: "today" }, always: "autoFilter" },
};
