import { relationshipTypes, spreadsheetRootTypes, spreadsheetTargetContentTypes } from "@zorvy/core-contracts";
import type { NodeTypeName } from "../model/PartNode.ts";
import type { AnyNode } from "../nodes/NodePlan.ts";
import { isEmpty } from "../nodes/nodeFunctions.ts";

/** The common properties of the parts in one field of the model. */
export interface PartKind {
  /** The type of the relationships to them. */
  readonly relationship: string;
  readonly contentType: string;
  readonly type: NodeTypeName;
  /** The name of the root element. */
  readonly tag: string;
  /**
   * The path of a new part, relative to the workbook's folder. "#" is replaced with the lowest free number. "?" is the
   * same, but omitted for 1.
   */
  readonly path: string;
  /** Whether a node is empty, so that it needs no part. */
  readonly isBlank?: (node: AnyNode) => boolean;
  /**
   * Set if the model contains no other parts that the part refers to. An unchanged node then means an unchanged part.
   */
  readonly isLeaf?: true;
}

function kind(
  name: keyof typeof relationshipTypes,
  tag: string,
  path: string,
  traits: Pick<PartKind, "isBlank" | "isLeaf"> = {},
): PartKind {
  const relationship = relationshipTypes[name];
  const contentType = spreadsheetTargetContentTypes.get(relationship)!;
  return {
    relationship,
    contentType,
    type: spreadsheetRootTypes.get(contentType) as NodeTypeName,
    tag,
    path,
    ...traits,
  };
}

const isLeaf = true;

/** The parts of a workbook that have a node. */
export const partKinds = {
  workbook: kind("officeDocument", "s:workbook", "workbook?.xml"),
  worksheet: kind("worksheet", "s:worksheet", "worksheets/sheet#.xml"),
  chartsheet: kind("chartsheet", "s:chartsheet", "chartsheets/sheet#.xml"),
  styleSheet: kind("styles", "s:styleSheet", "styles?.xml", { isLeaf }),
  theme: kind("theme", "a:theme", "theme/theme#.xml"),
  sst: kind("sharedStrings", "s:sst", "sharedStrings?.xml", { isLeaf, isBlank: ({ si }) => !si.length }),
  metadata: kind("sheetMetadata", "s:metadata", "metadata?.xml", {
    isLeaf,
    isBlank: (node) => isEmpty("s:CT_Metadata", node as never),
  }),
  persons: kind("persons", "sc:personList", "persons/person?.xml", { isLeaf, isBlank: ({ person }) => !person.length }),
  rvData: kind("richValues", "rd:rvData", "richData/rdrichvalue?.xml", { isLeaf }),
  rvStructures: kind("richValueStructures", "rd:rvStructures", "richData/rdrichvaluestructure?.xml", { isLeaf }),
  rvTypesInfo: kind("richValueTypes", "rd2:rvTypesInfo", "richData/rdRichValueTypes?.xml", { isLeaf }),
  richValueRels: kind("richValueRels", "xrvr:richValueRels", "richData/richValueRel?.xml"),
  zorvyRichData: kind("zorvyRichData", "qix:richData", "richData/cellPictures?.xml", {
    isBlank: ({ picture }) => !picture.length,
  }),
  comments: kind("comments", "s:comments", "comments#.xml", {
    isLeaf,
    isBlank: ({ commentList }) => !commentList.comment.length,
  }),
  threadedComments: kind("threadedComments", "sc:ThreadedComments", "threadedComments/threadedComment#.xml", {
    isLeaf,
    isBlank: ({ threadedComment }) => !threadedComment.length,
  }),
  pivotTables: kind("pivotTable", "s:pivotTableDefinition", "pivotTables/pivotTable#.xml", { isLeaf }),
  definition: kind("pivotCacheDefinition", "s:pivotCacheDefinition", "pivotCache/pivotCacheDefinition#.xml", {
    isLeaf,
  }),
  externalLink: kind("externalLink", "s:externalLink", "externalLinks/externalLink#.xml", { isLeaf }),
  table: kind("table", "s:table", "tables/table#.xml", { isLeaf }),
  slicers: kind("slicer", "x14:slicers", "slicers/slicer#.xml", { isLeaf }),
  slicerCacheDefinition: kind("slicerCache", "x14:slicerCacheDefinition", "slicerCaches/slicerCache#.xml", { isLeaf }),
  singleXmlCells: kind("tableSingleCells", "s:singleXmlCells", "tables/tableSingleCells#.xml", {
    isLeaf,
    isBlank: ({ singleXmlCell }) => !singleXmlCell.length,
  }),
  wsDr: kind("drawing", "xdr:wsDr", "drawings/drawing#.xml", {
    isBlank: ({ anchors, unsupported_ }) => !anchors.length && !unsupported_?.children_?.length,
  }),
  vml: kind("vmlDrawing", "xml", "drawings/vmlDrawing#.vml", {
    isLeaf,
    isBlank: ({ shapes, unsupported_ }) => !shapes.length && !unsupported_?.children_?.length,
  }),
  formControlPr: kind("controlProperties", "x14:formControlPr", "ctrlProps/ctrlProp#.xml", { isLeaf }),
  chartSpace: kind("chart", "c:chartSpace", "charts/chart#.xml"),
} as const;

/** The fields that contain the root of a part are named like its kind. */
export type PartField = keyof typeof partKinds;

/** The fields of the model whose parts are found by the type of the workbook's relationships. */
export const workbookFields = [
  "styleSheet",
  "sst",
  "metadata",
  "persons",
  "rvData",
  "rvStructures",
  "rvTypesInfo",
  "richValueRels",
] as const satisfies PartField[];

/** The fields of a worksheet whose parts are found by the type of its relationships. */
export const worksheetFields = [
  "comments",
  "threadedComments",
  "pivotTables",
  "singleXmlCells",
] as const satisfies PartField[];

/** The types whose `id` refers to a part, with the field that contains its root. */
export const referencedPartFields: { readonly [Name in NodeTypeName]?: PartField } = {
  "s:CT_Drawing": "wsDr",
  "s:CT_LegacyDrawing": "vml",
  "s:CT_Control": "formControlPr",
  "s:CT_TablePart": "table",
  "s:CT_PivotCache": "definition",
  "s:CT_ExternalReference": "externalLink",
  "x14:CT_SlicerRef": "slicers",
  "x14:CT_SlicerCache": "slicerCacheDefinition",
};

/** The types that contain a picture, with the attribute that refers to its file. */
export const pictureAttributes: { readonly [Name in NodeTypeName]?: string } = {
  "a:CT_Blip": "embed",
  "xrvr:CT_RichValueRelRelationship": "id",
  "qix:CT_CellPicture": "id",
};
