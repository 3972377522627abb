import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType, serialize } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { TableStyleMask } from "./TableStyleMask.ts";

/** The bits that files use to store these flags in one number. */
const fileBits = {
  firstRow: 0x20,
  lastRow: 0x40,
  firstColumn: 0x80,
  lastColumn: 0x100,
  noHBand: 0x200,
  noVBand: 0x400,
} as const;

const flags = Object.keys(fileBits) as (keyof typeof fileBits)[];

/** The parts of the table style that apply to a table. */
@registerNodeType
export class TableNodeLook extends BasedNode {
  static override _typeName: string | undefined = "TableNodeLook";

  @field accessor firstRow = false;
  @field accessor lastRow = false;
  @field accessor firstColumn = false;
  @field accessor lastColumn = false;
  @field accessor noHBand = true;
  @field accessor noVBand = true;

  /** All flags as a four-digit hexadecimal number. Many files only contain this. */
  @serialize
  @hasType("string")
  get val(): string {
    const bits = flags.reduce((sum, flag) => (this[flag] ? sum | fileBits[flag] : sum), 0);
    return bits.toString(16).toUpperCase().padStart(4, "0");
  }

  set val(digits: string | undefined) {
    const bits = Number.parseInt(digits ?? "", 16);
    if (Number.isNaN(bits)) return;
    for (const flag of flags) this[flag] = (bits & fileBits[flag]) !== 0;
  }

  /** The parts of the table style that apply, as a `TableStyleMask`. */
  get value(): number {
    const { firstRow, lastRow, firstColumn, lastColumn, noHBand, noVBand } = this;
    return TableStyleMask.updateBitwiseMask(0, {
      firstRow,
      lastRow,
      firstCol: firstColumn,
      lastCol: lastColumn,
      band1Vert: !noVBand,
      band2Vert: !noVBand,
      band1Horz: !noHBand,
      band2Horz: !noHBand,
      neCell: firstRow || lastColumn,
      nwCell: firstRow || firstColumn,
      swCell: lastRow || firstColumn,
      seCell: lastRow || lastColumn,
    });
  }

  /** Explicit flags take precedence over the hexadecimal number. */
  override update(data: Snapshot, merge = false): this {
    return super.update(data.val === undefined ? data : { val: data.val, ...data }, merge);
  }
}
