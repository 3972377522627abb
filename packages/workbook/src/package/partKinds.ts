import { relationshipTypes, spreadsheetRootTypes, spreadsheetTargetContentTypes } from "@zorvy/core-contracts";
import type { NodeTypeName } from "../model/PartNode.ts";
import type { AnyNode } from "../nodes/NodePlan.ts";
import { isEmpty } from "../nodes/nodeFunctions.ts";

/** What the parts have in common that one field of the model holds. */
export interface PartKind {
  /** The type of the relationships that lead to them. */
  readonly relationship: string;
  readonly contentType: string;
  readonly type: NodeTypeName;
  /** The name of the root element. */
  readonly tag: string;
  /**
   * Where a new one goes, from the workbook's folder. "#" is the lowest free number, and "?" the same, but nothing for
   * 1.
   */
  readonly path: string;
  /** Whether a node has nothing that would need a part. */
  readonly isBlank?: (node: AnyNode) => boolean;
  /** The model holds nothing that such a part leads to, so it is unchanged just while its node is. */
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

/** A field that holds the root of a part has the name of its kind. */
export type PartField = keyof typeof partKinds;

/** The fields of the model whose parts are found by the type of the workbook's relationship. */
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

/** The fields of a worksheet whose parts are found by the type of its relationship. */
export const worksheetFields = [
  "comments",
  "threadedComments",
  "pivotTables",
  "singleXmlCells",
] as const satisfies PartField[];

/** The types whose `id` names the relationship to a part, with the field that holds it. */
export const fieldsBehindIds: { readonly [Name in NodeTypeName]?: PartField } = {
  "s:CT_Drawing": "wsDr",
  "s:CT_LegacyDrawing": "vml",
  "s:CT_Control": "formControlPr",
  "s:CT_TablePart": "table",
  "s:CT_PivotCache": "definition",
  "s:CT_ExternalReference": "externalLink",
  "x14:CT_SlicerRef": "slicers",
  "x14:CT_SlicerCache": "slicerCacheDefinition",
};

/** The types that hold a picture, with the attribute that names the relationship to it. */
export const pictureAttributes: { readonly [Name in NodeTypeName]?: string } = {
  "a:CT_Blip": "embed",
  "xrvr:CT_RichValueRelRelationship": "id",
  "qix:CT_CellPicture": "id",
};
