/**
 * The parts of a table that a table style can format separately, as bits. If several parts apply to a cell, the first
 * one in this list takes precedence.
 */
export const tableStyleFlags = {
  seCell: 2048,
  swCell: 1024,
  neCell: 256,
  nwCell: 512,
  lastCol: 8,
  firstCol: 4,
  lastRow: 2,
  firstRow: 1,
  band2Horz: 128,
  band1Horz: 64,
  band2Vert: 32,
  band1Vert: 16,
} as const;

export type TableStyleFlag = keyof typeof tableStyleFlags;

const flagsInOrder = Object.entries(tableStyleFlags) as [TableStyleFlag, number][];

/**
 * Functions for masks of `tableStyleFlags`, which contain the parts that a cell belongs to, or the parts of a style
 * that apply to a table.
 */
export const TableStyleMask = {
  /** The mask for all parts. */
  all: flagsInOrder.reduce((mask, [, bit]) => mask | bit, 0),

  /** Returns the parts in the mask by precedence. */
  getActiveTblStyleTypes(mask: number): TableStyleFlag[] {
    const active: TableStyleFlag[] = [];
    for (const [flag, bit] of flagsInOrder) if (mask & bit) active.push(flag);
    return active;
  },

  /** Returns the first defined value of `lookUp` for the parts in the mask, by precedence. */
  getActiveTblStylesList<T>(mask: number, lookUp: (flag: TableStyleFlag) => T | undefined): T | undefined {
    if (mask === 0) return undefined;
    for (const [flag, bit] of flagsInOrder) {
      const value = mask & bit ? lookUp(flag) : undefined;
      if (value !== undefined && value !== null) return value;
    }
    return undefined;
  },

  /** Returns the mask with parts added or removed. */
  updateBitwiseMask(mask: number, flags: { [Flag in TableStyleFlag]?: boolean }): number {
    let updated = mask;
    for (const flag in flags) {
      const bit = tableStyleFlags[flag as TableStyleFlag];
      updated = flags[flag as TableStyleFlag] ? updated | bit : updated & ~bit;
    }
    return updated;
  },
};
