import { field, fieldWithFallback, hasType } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { Color } from "./Color.ts";

/** A single border line with its colour. */
@registerNodeType
export class BorderStyle extends Color {
  static override _typeName: string | undefined = "BorderStyle";

  /** The kind of line, as in files. "none" and "nil" mean that there is no border. */
  @field accessor val = "single";
  /** The width in pixels. */
  @fieldWithFallback(0) @hasType("number") accessor sz!: number;
  /** The distance to the content, in points. */
  @field @hasType("number") accessor space: number | undefined;
  @field @hasType("boolean") accessor shadow: boolean | undefined;
  @field @hasType("boolean") accessor frame: boolean | undefined;

  get isEmpty(): boolean {
    return this.val === "none" || this.val === "nil";
  }
}

/** The members that are needed to draw a border. */
export type BorderLine = Pick<BorderStyle, "val" | "sz" | "value" | "isEmpty">;
