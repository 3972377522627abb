import { VError } from "@zorvy/utils";
import type { Position } from "./FieldSyntax.ts";

/** Thrown for an invalid instruction. The message ends with the position of the error. */
export class FieldParseError extends VError {
  override name = "FieldParseError";
  readonly pos: Position;

  constructor(message: string, pos: Position) {
    super(`${message} at ${pos.line}:${pos.column}`, { additional: { pos } });
    this.pos = pos;
  }
}
