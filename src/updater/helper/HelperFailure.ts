import type { OperationFailure } from "@zorvy/updater";

/** Why the helper refuses something, in the words of the operation's documents. */
export class HelperFailure extends Error {
  override name = "HelperFailure";

  constructor(
    readonly code: OperationFailure["code"],
    options?: ErrorOptions,
    readonly diskSpace: OperationFailure["diskSpace"] = null,
  ) {
    super(code, options);
  }
}
