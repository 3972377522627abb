import { err, ok, type Result, VError } from "@zorvy/utils";
import * as v from "valibot";

export type ProtocolErrorCode = "DOCUMENT_TOO_LARGE" | "INVALID_UTF8" | "INVALID_JSON" | "INVALID_DOCUMENT";

/** The reason why a message or file between the application and the update coordinator was rejected. */
export class UpdateOperationProtocolError extends VError {
  override name = "UpdateOperationProtocolError";

  constructor(
    readonly code: ProtocolErrorCode,
    readonly context: Readonly<Record<string, number>> = {},
  ) {
    super(`Updater operation protocol rejected: ${code}`, { additional: { code, context } });
  }
}

export type DocumentResult<T> = Result<T, UpdateOperationProtocolError>;

/** Creates a function that parses and validates a document of up to `maxBytes` bytes. */
export function documentReader<const Schema extends v.GenericSchema>(schema: Schema, maxBytes: number) {
  return (bytes: Uint8Array): DocumentResult<v.InferOutput<Schema>> => {
    const refuse = (code: ProtocolErrorCode) => err(new UpdateOperationProtocolError(code));
    if (!bytes.length || bytes.length > maxBytes) {
      return err(new UpdateOperationProtocolError("DOCUMENT_TOO_LARGE", { maxBytes, actualBytes: bytes.length }));
    }
    let text: string;
    try {
      text = new TextDecoder("utf-8", { fatal: true }).decode(bytes);
    } catch {
      return refuse("INVALID_UTF8");
    }
    let value: unknown;
    try {
      value = JSON.parse(text);
    } catch {
      return refuse("INVALID_JSON");
    }
    const parsed = v.safeParse(schema, value);
    return parsed.success ? ok(parsed.output) : refuse("INVALID_DOCUMENT");
  };
}
