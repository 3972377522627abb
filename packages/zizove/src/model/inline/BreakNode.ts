import { field, holds, reference, serialize } from "../../common/fields.ts";
import { BreakIdentity } from "../../common/identities.ts";
import { TextNodeBase } from "./TextNodeBase.ts";

/** What a break ends. */
export type BreakType = "page" | "column" | "textWrapping";

/** The end of a line, a column or a page within a paragraph. */
@BreakIdentity.identifyAndRegister
export class BreakNode extends TextNodeBase {
  @reference accessor #type: BreakType | undefined;
  /** On which side pictures no longer narrow the line that follows. Only breaks of lines have it. */
  @field @holds("string") accessor clear: string | undefined;

  /** The end of a line is also meant when there is no type. */
  @serialize
  @holds("string")
  get type(): BreakType | undefined {
    return this.#type;
  }
  set type(type: BreakType | undefined) {
    if (type !== "textWrapping") this.clear = undefined;
    if (type === this.#type) return;
    this.#type = type;
    this.markChanged();
  }

  get settings(): { type: BreakType; clear: string | undefined } {
    const { type = "textWrapping" } = this;
    return { type, clear: type === "textWrapping" ? (this.clear ?? "none") : undefined };
  }

  get value(): string {
    return "\u0085";
  }
}
