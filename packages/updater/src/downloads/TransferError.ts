/*
 * Defines the error for a rejected or incomplete transfer. Its `failure` is a union told apart by
 * `failureKind`, which callers use to choose error codes and to decide whether a partial file is
 * kept.
 */
import { VError } from "@zorvy/utils";

export type RedirectReason =
  | "origin"
  | "invalidUrl"
  | "insecureProtocol"
  | "credentials"
  | "automaticRedirect"
  | "redirectLimit"
  | "missingLocation";

/** The reason why a server's response was rejected. */
export type TransferFailure =
  | { failureKind: "httpStatus"; httpStatus: number }
  | {
      failureKind: "redirectPolicy";
      redirectReason: RedirectReason;
      redirectCount: number;
      httpStatus: number | null;
    }
  | { failureKind: "tooLarge"; maxBytes: number; observedBytes: number }
  | { failureKind: "integrity"; reason: "size" | "sha256" }
  /** The connection ended before all promised bytes arrived. */
  | { failureKind: "network"; expectedBytes: number; observedBytes: number };

export class TransferError extends VError {
  override name = "TransferError";

  constructor(readonly failure: TransferFailure) {
    // A body that ended early gets its own text. The other kinds share a template, and
    // `additional` carries their details.
    const message =
      failure.failureKind === "network"
        ? "Updater artifact range body length does not match Content-Range"
        : "Updater transfer failed: {failureKind}";
    super(message, { additional: failure });
  }
}
