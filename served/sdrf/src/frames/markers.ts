/** Negative numbers in a stream that determine how the following tokens are read. */
export enum Marker {
  List = -1,
  Record = -2,
  End = -3,
  Map = -4,
  Set = -5,
  SparseList = -6,
  Binary = -7,
  Date = -8,
  Pattern = -9,
  Definition = -10,
  Reference = -11,
  Instance = -12,
  Absent = -13,
  NotANumber = -14,
  Infinity = -15,
  NegativeInfinity = -16,
  BigInteger = -17,
  NegativeZero = -18,
  Negative = -19,
  LongText = -20,
  Incremental = -21,
  Arguments = -22,
  Sequence = -23,
  Bytes = -24,
}

/**
 * The markers that end a section, as they are passed to value builders. They are symbols, so that no value can equal
 * them.
 */
export const END_MARKER = Symbol("FM_END");
export const INCREMENTAL_MARKER = Symbol("FM_INC");
export const ARGUMENTS_MARKER = Symbol("FM_CTOR_ARGS");
