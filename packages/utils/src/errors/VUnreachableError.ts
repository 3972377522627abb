import { VError, type VErrorOptions } from "./VError.ts";

/** Marks a value that a complete case analysis should never meet; it is kept in `additional` as `value`. */
export class VUnreachableError extends VError {
  override name = "VUnreachableError";

  constructor(value: unknown, message = "Unreachable statement", options: VErrorOptions = {}) {
    super(message, { ...options, additional: { ...options.additional, value } });
  }
}
