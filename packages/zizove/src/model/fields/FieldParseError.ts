import { VError } from "@zorvy/utils";
import type { Position } from "./FieldSyntax.ts";

/** An instruction that can't be read; the message ends with the place where reading stopped. */
export class FieldParseError extends VError {
  override name = "FieldParseError";
  readonly pos: Position;

  constructor(message: string, pos: Position) {
    super(`${message} at ${pos.line}:${pos.column}`, { additional: { pos } });
    this.pos = pos;
  }
}
