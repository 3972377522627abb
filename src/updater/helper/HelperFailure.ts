import type { OperationFailure } from "@zorvy/updater";

/** The reason why the helper refuses a command, with a code of the operation's result. */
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
