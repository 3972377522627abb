import type { OOJSON } from "@zorvy/ooxml-transformer";
import type { TypedElement } from "@zorvy/xsd-types";
import type { Cells } from "./Cells.ts";
import type { NodeTypes } from "./NodeTypes.ts";

/** Fields that any node can have, besides those of its type. */
export interface NodeNotes {
  /** An id by which the program recognises the element, if the file contained one. */
  readonly _id?: string;
  /** For the root of a part: the path that it was read from. */
  readonly part_?: string;
  /** Content of the element that has no field. It is written back unchanged. */
  readonly unsupported_?: {
    readonly children_?: readonly TypedElement[];
    readonly attributes_?: Readonly<Record<string, unknown>>;
  };
  /**
   * The alternate content that contained the element. While it is unchanged, it is written back with all its branches.
   */
  readonly source_?: OOJSON;
  /** The field of each repeatable child in the order of the file, if that differs from the order of the fields. */
  readonly order_?: readonly string[];
  /** The properties of a font that the file contained although they have their default values. */
  readonly spelledOut_?: readonly string[];
}

export type NodeTypeName = keyof NodeTypes;

/**
 * The representation of an element in the model, such as `PartNode<"s:CT_Xf">`: plain data that can be converted to
 * JSON. Nodes are shared between the states of a workbook, so only a `WorkbookDraft` can change them.
 */
export type PartNode<Name extends NodeTypeName> = NodeNotes & Readonly<NodeTypes[Name]>;

/** An element with only text. */
export type TextNode = NodeNotes & { readonly v_: string; readonly "xml:space"?: string };

/** An element with only a number or another value. */
export type ValueNode<Value> = NodeNotes & { readonly v_?: Value };

/** An item of an array with several kinds of items. */
export type MixedItem<Kind extends string, Node> = Node & { readonly t_: Kind };

/** The fields that a caller must provide for a node. `createFromObject` adds the others. */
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
