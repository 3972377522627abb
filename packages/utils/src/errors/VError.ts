import { textOf } from "./textOf.ts";

export type VErrorOptions = {
  /** The error or value that led to this one. */
  cause?: unknown;
  /** The values behind the message's placeholders, and whatever else helps to understand the failure. */
  additional?: Record<string, unknown>;
};

type VErrorClass<T> = new (message: string, options?: VErrorOptions) => T;

/**
 * The base of the program's own errors.
 *
 * A message may name values in braces, as "No window {winID}". It is stored unfilled, beside the values in
 * `additional`, so that equal failures can be counted together; `toString` fills it in. Derived classes set their
 * `name`.
 */
export class VError extends Error {
  override name = "VError";
  readonly additional: Record<string, unknown> | undefined;

  constructor(message: string, options?: VErrorOptions) {
    super(message, options);
    this.additional = options?.additional;
  }

  /** Turns any failure into an error of this class, keeping the original as its cause or in `additional`. */
  static from<T extends VError>(this: VErrorClass<T>, value: unknown, message?: string): T {
    if (value instanceof this) return value;
    if (!(value instanceof Error)) {
      return new this(message ?? textOf(value), { additional: { originalValue: value } });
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

  /** The form for log records and for messages between processes. */
  toJSON(): Record<string, unknown> {
    const record: Record<string, unknown> = { name: this.name, message: this.message };
    if (this.additional !== undefined) record.additional = serializeAdditional(this.additional);
    if (this.cause !== undefined) record.cause = this.cause;
    return record;
  }
}

/** Turns any failure into a `VError`. */
export function toVError(value: unknown, message?: string): VError {
  return VError.from(value, message);
}

/** Writes the values of a record over the {placeholders} of a message; unknown placeholders stay. */
export function fillMessage(message: string, values: Record<string, unknown> | undefined): string {
  if (typeof values !== "object" || values === null) return message;
  return message.replace(/\{(\w+)\}/g, (placeholder, name: string) =>
    Object.hasOwn(values, name) ? textOf(values[name]) : placeholder,
  );
}

/** A copy of an error's values for log records, with a wrapped error reduced to its name and message. */
export function serializeAdditional(additional: Record<string, unknown>): Record<string, unknown> {
  const { originalError } = additional;
  if (!(originalError instanceof Error)) return { ...additional };
  return { ...additional, originalError: { name: originalError.name, message: originalError.message } };
}
