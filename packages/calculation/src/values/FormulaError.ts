/** The error values of formulas, in the order of their numbers in ERROR.TYPE. */
export const ERROR_CODES = [
  "#NULL!",
  "#DIV/0!",
  "#VALUE!",
  "#REF!",
  "#NAME?",
  "#NUM!",
  "#N/A",
  "#GETTING_DATA",
  "#SPILL!",
  "#CONNECT!",
  "#BLOCKED!",
  "#UNKNOWN!",
  "#FIELD!",
  "#CALC!",
  "#BUSY!",
  "#EXTERNAL!",
  "#PYTHON!",
  "#REQUEST",
  "#ERROR!",
] as const;

export type ErrorCode = (typeof ERROR_CODES)[number];

const known = new Map<string, FormulaError>();

/** An error as a value. Equal errors are the same object. */
export class FormulaError {
  private constructor(
    readonly code: ErrorCode,
    /** The reason, if the code is ambiguous: "has-cycle-ref", "spill-merged". */
    readonly errorType: string | undefined,
  ) {}

  static of(code: ErrorCode, errorType?: string): FormulaError {
    const key = errorType ? `${code} ${errorType}` : code;
    const error = known.get(key) ?? new FormulaError(code, errorType);
    known.set(key, error);
    return error;
  }

  /** Returns the error for a stored string, or "#ERROR!" if it is unknown. */
  static parse(text: string): FormulaError {
    return FormulaError.of(ERROR_CODES.find((code) => code === text.toUpperCase()) ?? "#ERROR!");
  }
}

export const DIV_ERROR = FormulaError.of("#DIV/0!");
export const VALUE_ERROR = FormulaError.of("#VALUE!");
export const REF_ERROR = FormulaError.of("#REF!");
export const NAME_ERROR = FormulaError.of("#NAME?");
export const NUM_ERROR = FormulaError.of("#NUM!");
export const NA_ERROR = FormulaError.of("#N/A");
export const NULL_ERROR = FormulaError.of("#NULL!");
export const CALC_ERROR = FormulaError.of("#CALC!");
