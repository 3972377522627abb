import { TocIdentity } from "../../common/identities.ts";
import { ComputedField } from "./ComputedField.ts";
import { parseTocFieldCode, type TocFieldCode } from "./toc/tocFieldCode.ts";

/** A table of contents. Its entries are the paragraphs between this node and its end marker. */
@TocIdentity.identifyAndRegister
export class TocNode extends ComputedField {
  static fromInstrText(text: string): TocNode {
    return TocNode.new({ _instrText: [text] });
  }

  get fieldCode(): TocFieldCode {
    return parseTocFieldCode(this.instrText.join(""));
  }
  /** Whether the entries are links to their headings. */
  get hasHyperlinks(): boolean {
    return this.fieldCode.switches.some(({ kind }) => kind === "hyperlinks");
  }

  override init(): void {
    super.init();
    this.root.tocs?.add(this);
  }

  override destroy(): void {
    if (this.hasRoot) this.root.tocs?.delete(this);
    super.destroy();
  }
}
