import { VError } from "@zorvy/utils";

/** Ends an import that was told to take nothing but what the program can edit. */
export class UnsupportedContentError extends VError {
  override name = "UnsupportedContentError";
}
