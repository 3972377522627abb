import { PageNumberIdentity } from "../../common/identities.ts";
import { isInHeaderOrFooter } from "../figures/FigureNode.ts";
import { ComputedField } from "./ComputedField.ts";

/**
 * A page number. In the body, it displays the result of the last update; in headers and footers, the number of each
 * page.
 */
@PageNumberIdentity.identifyAndRegister
export class PageNumber extends ComputedField {
  /** Returns the instruction for a number format, with the name that it has in `\* roman`. */
  static instrTextFrom({ format = "Arabic" } = {}): string[] {
    return [format === "Arabic" ? "PAGE" : `PAGE \\* ${format}`];
  }

  static fromFormat(format?: string): PageNumber {
    return PageNumber.new({ _instrText: PageNumber.instrTextFrom({ format }) });
  }

  override get isAtomic(): boolean {
    return true;
  }

  override get isCached(): boolean {
    return !isInHeaderOrFooter(this);
  }
}
