import { field, hasType, reference, serialize } from "../../common/fields.ts";
import { BreakIdentity } from "../../common/identities.ts";
import { TextNodeBase } from "./TextNodeBase.ts";

/** What the break ends. */
export type BreakType = "page" | "column" | "textWrapping";

/** A line, column or page break within a paragraph. */
@BreakIdentity.identifyAndRegister
export class BreakNode extends TextNodeBase {
  @reference accessor #type: BreakType | undefined;
  /** The side on which the next line avoids floating pictures. Only for line breaks. */
  @field @hasType("string") accessor clear: string | undefined;

  /** `undefined` also means a line break. */
  @serialize
  @hasType("string")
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
