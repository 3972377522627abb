import { toSafeString } from "./toSafeString.ts";

export type VErrorOptions = {
  /** The error or value that caused this one. */
  cause?: unknown;
  /** The values of the message's placeholders, and others that help to diagnose the failure. */
  additional?: Record<string, unknown>;
};

type VErrorClass<T> = new (message: string, options?: VErrorOptions) => T;

/**
 * The base class of the program's errors.
 *
 * A message may have placeholders in braces, as in "No window {winID}". It is stored as a template, with the values in
 * `additional`, so that equal failures can be counted together; `toString` fills them in. Derived classes set their
 * `name`.
 */
export class VError extends Error {
  override name = "VError";
  readonly additional: Record<string, unknown> | undefined;

  constructor(message: string, options?: VErrorOptions) {
    super(message, options);
    this.additional = options?.additional;
  }

  /** Converts any thrown value to an error of this class, with the original as its cause or in `additional`. */
  static from<T extends VError>(this: VErrorClass<T>, value: unknown, message?: string): T {
    if (value instanceof this) return value;
    if (!(value instanceof Error)) {
      return new this(message ?? toSafeString(value), { additional: { originalValue: value } });
    }
    const options =
      value instanceof VError
        ? { cause: value.cause, additional: value.additional }
        : { cause: value, additional: { originalError: value } };
    const error = new this(message ?? value.message, options);
    error.stack = value.stack;
    return error;
  }

  override toString(): string {
    return `${this.name}: ${fillMessage(this.message, this.additional)}`;
  }

  /** Returns the form for log records and for messages between processes. */
  toJSON(): Record<string, unknown> {
    const record: Record<string, unknown> = { name: this.name, message: this.message };
    if (this.additional !== undefined) record.additional = serializeAdditional(this.additional);
    if (this.cause !== undefined) record.cause = this.cause;
    return record;
  }
}

/** Converts any thrown value to a `VError`. */
export function toVError(value: unknown, message?: string): VError {
  return VError.from(value, message);
}

/** Replaces the {placeholders} of a message by the values of a record; unknown placeholders stay. */
export function fillMessage(message: string, values: Record<string, unknown> | undefined): string {
  if (typeof values !== "object" || values === null) return message;
  return message.replace(/\{(\w+)\}/g, (placeholder, name: string) =>
    Object.hasOwn(values, name) ? toSafeString(values[name]) : placeholder,
  );
}

/** Copies an error's values for log records. A wrapped error is reduced to its name and message. */
export function serializeAdditional(additional: Record<string, unknown>): Record<string, unknown> {
  const { originalError } = additional;
  if (!(originalError instanceof Error)) return { ...additional };
  return { ...additional, originalError: { name: originalError.name, message: originalError.message } };
}
