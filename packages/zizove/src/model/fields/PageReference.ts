/*
 * Builds and parses the instruction of a page reference. The bookmark name and the hyperlink flag
 * aren't stored as fields of their own: both getters derive them from the instruction text through
 * one private getter, which keeps its last parse.
 */
import { VError } from "@zorvy/utils";
import { PageReferenceIdentity } from "../../common/identities.ts";
import { ComputedField } from "./ComputedField.ts";
import { buildPageReferenceInstruction, readPageReferenceInstruction } from "./pageReferenceInstruction.ts";

/** The number of the page with a bookmark. */
@PageReferenceIdentity.identifyAndRegister
export class PageReference extends ComputedField {
  #read: { text: string; bookmarkName: string; hasHyperlink: boolean } | undefined;

  static instrTextFrom(bookmarkName: string, hyperlink?: boolean): string[] {
    return [buildPageReferenceInstruction(bookmarkName, hyperlink)];
  }

  static fromBookmarkName(bookmarkName: string, hyperlink?: boolean): PageReference {
    return PageReference.new({ _instrText: PageReference.instrTextFrom(bookmarkName, hyperlink) });
  }

  get bookmarkName(): string {
    return this.#instruction.bookmarkName;
  }
  /** Whether the number is a link to the bookmark. */
  get hasHyperlinkSwitch(): boolean {
    return this.#instruction.hasHyperlink;
  }

  get #instruction() {
    const text = this.instrText.join("");
    // The joined text is the cache key, so a changed instruction is parsed again on the next read.
    // An invalid one throws before `#read` is replaced, and throws again on later reads.
    if (this.#read?.text !== text) {
      const instruction = readPageReferenceInstruction(text);
      if (!instruction) throw new VError("Invalid PageReference instruction");
      this.#read = { text, ...instruction };
    }
    return this.#read;
  }
}
