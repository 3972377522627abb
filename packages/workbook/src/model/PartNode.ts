import type { OOJSON } from "@zorvy/ooxml-transformer";
import type { TypedElement } from "@zorvy/xsd-types";
import type { Cells } from "./Cells.ts";
import type { NodeTypes } from "./NodeTypes.ts";

/** What any node can have beside the fields of its type. */
export interface NodeNotes {
  /** The id by which the program knows the element again, if the file gave it one. */
  readonly _id?: string;
  /** On the root of a part: the path that it was read from. */
  readonly part_?: string;
  /** What the element held that has no field. It goes back as it came. */
  readonly unsupported_?: {
    readonly children_?: readonly TypedElement[];
    readonly attributes_?: Readonly<Record<string, unknown>>;
  };
  /** The alternate content that the element stood in, which goes back with all its branches while it is unchanged. */
  readonly source_?: OOJSON;
  /** The field of each repeatable child in the order of the file, where that isn't the order of the fields. */
  readonly order_?: readonly string[];
  /** The values of a font that the file said, though they go without saying. */
  readonly spelledOut_?: readonly string[];
}

export type NodeTypeName = keyof NodeTypes;

/**
 * What stands for an element in the model, as `PartNode<"s:CT_Xf">`: plain data that survives JSON. Nodes are shared
 * between the states of a workbook, so only a `WorkbookDraft` may change one.
 */
export type PartNode<Name extends NodeTypeName> = NodeNotes & Readonly<NodeTypes[Name]>;

/** An element that is only a text. */
export type TextNode = NodeNotes & { readonly v_: string; readonly "xml:space"?: string };

/** An element that is only a number, or another value. */
export type ValueNode<Value> = NodeNotes & { readonly v_?: Value };

/** An item of a mixed list. */
export type Item<Kind extends string, Node> = Node & { readonly t_: Kind };

/** As much of a node as a caller has to say: `createFromObject` adds the rest. */
export type NodeRecord<Node> = Node extends Cells
  ? Cells | { readonly row?: readonly NodeRecord<PartNode<"s:CT_Row">>[] }
  : Node extends readonly (infer Entry)[]
    ? readonly NodeRecord<Entry>[]
    : Node extends object
      ? { readonly [Field in keyof Node]?: Field extends keyof NodeNotes ? Node[Field] : NodeRecord<Node[Field]> }
      : Node;

export type WorkbookNode = PartNode<"s:CT_Workbook">;
export type SheetNode = PartNode<"s:CT_Sheet">;
export type DefinedNameNode = PartNode<"s:CT_DefinedName">;
export type WorksheetNode = PartNode<"s:CT_Worksheet">;
export type RowNode = PartNode<"s:CT_Row">;
export type CellNode = PartNode<"s:CT_Cell">;
export type FormulaNode = PartNode<"s:CT_CellFormula">;
export type ColumnNode = PartNode<"s:CT_Col">;
/** The text of a shared string, an inline string or a note. */
export type RichTextNode = PartNode<"s:CT_Rst">;
export type StyleSheetNode = PartNode<"s:CT_Stylesheet">;
export type XfNode = PartNode<"s:CT_Xf">;
export type FontNode = PartNode<"s:CT_Font">;
export type ThemeNode = PartNode<"a:CT_OfficeStyleSheet">;
export type AnchorNode = PartNode<"xdr:CT_Drawing">["anchors"][number];
