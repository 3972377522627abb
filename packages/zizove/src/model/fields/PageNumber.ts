import { PageNumberIdentity } from "../../common/identities.ts";
import { isInHeaderOrFooter } from "../figures/FigureNode.ts";
import { ComputedField } from "./ComputedField.ts";

/**
 * The number of the page. In the text it is the one from the last update; headers and footers show that of each page.
 */
@PageNumberIdentity.identifyAndRegister
export class PageNumber extends ComputedField {
  /** The instruction for a number format, named as in `\* roman`. */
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
