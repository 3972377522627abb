import { field } from "../../common/fields.ts";
import { Color } from "./Color.ts";
import { BorderStyleIdentity } from "./identities.ts";

/** One line of a border, with its colour. */
@BorderStyleIdentity.identifyAndRegister
export class BorderStyle extends Color {
  /** The kind of line as files name it; "none" and "nil" mean that there is no border. */
  @field accessor val = "single";
  /** The width in pixels. */
  @field accessor sz = 0;
  /** The distance to the content, in points. */
  @field accessor space: number | undefined;
  @field accessor shadow: boolean | undefined;
  @field accessor frame: boolean | undefined;

  get isEmpty(): boolean {
    return this.val === "none" || this.val === "nil";
  }
}
