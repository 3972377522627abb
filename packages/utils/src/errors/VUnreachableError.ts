import { VError, type VErrorOptions } from "./VError.ts";

/** Thrown for a value that no case of a complete case analysis covers. `additional.value` holds it. */
export class VUnreachableError extends VError {
  override name = "VUnreachableError";

  constructor(value: unknown, message = "Unreachable statement", options: VErrorOptions = {}) {
    super(message, { ...options, additional: { ...options.additional, value } });
  }
}
