/**
 * The places in a table for which a table style can have a format of its own, each with its bit. Where several apply,
 * the first in this list decides.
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

/** Works with masks of `tableStyleFlags`: where a cell stands, or which parts of a style a table shows. */
export const TableStyleMask = {
  /** The mask of a table that shows every part of its style. */
  all: flagsInOrder.reduce((mask, [, bit]) => mask | bit, 0),

  /** The places in the mask, the deciding one first. */
  getActiveTblStyleTypes(mask: number): TableStyleFlag[] {
    const active: TableStyleFlag[] = [];
    for (const [flag, bit] of flagsInOrder) if (mask & bit) active.push(flag);
    return active;
  },

  /** The first value that one of the places in the mask has, looked up in the order in which they decide. */
  getActiveTblStylesList<T>(mask: number, lookUp: (flag: TableStyleFlag) => T | undefined): T | undefined {
    if (mask === 0) return undefined;
    for (const [flag, bit] of flagsInOrder) {
      const value = mask & bit ? lookUp(flag) : undefined;
      if (value !== undefined && value !== null) return value;
    }
    return undefined;
  },

  /** The mask with the given places added or taken away. */
  updateBitwiseMask(mask: number, flags: { [Flag in TableStyleFlag]?: boolean }): number {
    let updated = mask;
    for (const flag in flags) {
      const bit = tableStyleFlags[flag as TableStyleFlag];
      updated = flags[flag as TableStyleFlag] ? updated | bit : updated & ~bit;
    }
    return updated;
  },
};
