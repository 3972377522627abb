import type { StyleClass } from "../documentStyles/StyleClass.ts";
import type { Numbering } from "../numbering/Numbering.ts";
import type { ParagraphStylingProps } from "../properties/ParagraphStylingProps.ts";
import type { RunStylingProps } from "../properties/RunStylingProps.ts";
import type { TableCellStylingProps } from "../properties/TableCellStylingProps.ts";
import type { TableRowStylingProps } from "../properties/TableRowStylingProps.ts";
import { TableStyleMask } from "../properties/TableStyleMask.ts";
import type { TableStylingProps } from "../properties/TableStylingProps.ts";
import { valueWithAppliedChange } from "../revisions/appliedChange.ts";
import { InheritStyles, type StyleGroup } from "./InheritStyles.ts";
import { mergeTabStops } from "./mergeTabStops.ts";
import { quickGet } from "./quickGet.ts";
import type { CharValue, ParagraphValue, TableCellValue, TableRowValue, TableValue } from "./styleValues.ts";

/**
 * A record of formatting: some of the five groups of properties, including references to styles. Each subclass has the
 * groups that are possible for its kind of node.
 *
 * Lookups return the value of the record itself, or else that of the styles that it refers to.
 */
export abstract class StyleRecord extends InheritStyles {
  get rPr(): RunStylingProps | undefined {
    return undefined;
  }
  get pPr(): ParagraphStylingProps | undefined {
    return undefined;
  }
  get tblPr(): TableStylingProps | undefined {
    return undefined;
  }
  get trPr(): TableRowStylingProps | undefined {
    return undefined;
  }
  get tcPr(): TableCellStylingProps | undefined {
    return undefined;
  }

  /** Returns a group as it is displayed: with a revision applied, unless the original document is displayed. */
  displayed<Group extends StyleGroup>(group: Group): this[Group] {
    return this.change ? valueWithAppliedChange(this, group) : this[group];
  }
  getRPr(): RunStylingProps | undefined {
    return this.change ? this.displayed("rPr") : this.rPr;
  }
  getPPr(): ParagraphStylingProps | undefined {
    return this.change ? this.displayed("pPr") : this.pPr;
  }

  getOwnCharStyle<Path extends string>(path: Path): CharValue<Path> {
    return quickGet(this.getRPr(), path);
  }
  getOwnParagraphStyle<Path extends string>(path: Path): ParagraphValue<Path> {
    return quickGet(this.getPPr(), path);
  }
  getOwnTableStyle<Path extends string>(path: Path): TableValue<Path> {
    return quickGet(this.displayed("tblPr"), path);
  }
  getOwnTableRowStyle<Path extends string>(path: Path): TableRowValue<Path> {
    return quickGet(this.displayed("trPr"), path);
  }
  getOwnTableCellStyle<Path extends string>(path: Path): TableCellValue<Path> {
    return quickGet(this.displayed("tcPr"), path);
  }

  /** The styles that the record refers to, or `undefined` if the document doesn't have them. */
  get charStyleClass(): StyleClass | undefined {
    return this.#styleClass(this.getRPr()?.styleId);
  }
  get paragraphStyleClass(): StyleClass | undefined {
    return this.#styleClass(this.getPPr()?.styleId);
  }
  get tableStyleClass(): StyleClass | undefined {
    return this.#styleClass(this.displayed("tblPr")?.styleId);
  }
  #styleClass(id: string | undefined): StyleClass | undefined {
    return id && this.hasRoot ? this.root.styles?.getById(id) : undefined;
  }

  /** The id of the paragraph's list; 0 excludes it from the list of its style. */
  get numberingId(): number | undefined {
    return this.getOwnParagraphStyle("numPr.numId") ?? this.paragraphStyleClass?.getParagraphStyle("numPr.numId");
  }
  get numberingStyle(): Numbering | undefined {
    const id = this.numberingId;
    return id && this.hasRoot ? this.root.numbering?.getNumById(id) : undefined;
  }
  /** The list level: set on the record, assigned by the list to the paragraph's style, or set on the style. */
  get numberingLevel(): number | undefined {
    const own = this.getOwnParagraphStyle("numPr.ilvl");
    if (own !== undefined) return own;
    const style = this.paragraphStyleClass;
    const list = style?.type === "paragraph" ? this.numberingStyle?.abstractNum : undefined;
    return (list && style?.getLinkedNumberingLevel(list)) ?? style?.getParagraphStyle("numPr.ilvl");
  }

  /** The mask of the table style's parts that apply to the table. */
  get tblLook(): number {
    return this.getOwnTableStyle("tblLook.value") ?? TableStyleMask.all;
  }

  override lookUp(group: StyleGroup, path: string, mask = 0): any {
    return this.lookUpShown(group, path, mask && mask & this.tblLook);
  }

  /** Like `lookUp`, but `mask` only contains parts that apply to the table. */
  protected lookUpShown(group: StyleGroup, path: string, mask: number): any {
    if (path === "tabs") {
      return mergeTabStops(
        this.tableStyleClass?.lookUp(group, path, mask),
        this.paragraphStyleClass?.lookUp(group, path),
        this.numberingStyle?.getParagraphStyle(path, this.numberingLevel),
        this.getOwnParagraphStyle(path),
      );
    }
    return quickGet(this.displayed(group), path) ?? this.#inherited(group, path, mask);
  }

  #inherited(group: StyleGroup, path: string, mask: number): any {
    let value: any;
    if (group === "rPr") {
      value = this.charStyleClass?.lookUp(group, path) ?? this.paragraphStyleClass?.lookUp(group, path);
    } else if (group === "pPr") {
      value =
        this.numberingStyle?.getParagraphStyle(path, this.numberingLevel) ??
        this.paragraphStyleClass?.lookUp(group, path);
    }
    return value ?? this.tableStyleClass?.lookUp(group, path, mask);
  }
}
