import { idGenerator } from "@zorvy/signals";
import { BreakIdentity, ComplexFieldEndIdentity, ComplexFieldHyperlinkIdentity, type Snapshot } from "@zorvy/zizove";
import { LEVEL_STEP } from "../../lists/listDefinitions.ts";
import { newParagraph } from "../Fragment.ts";
import { leavesOfText } from "../paste/textToFragment.ts";
import type { ListPosition } from "./HtmlLists.ts";

/** What the surrounding elements define for some content. */
export interface ContentContext {
  /** The container of its paragraph: the body or a cell. */
  readonly blocks: Snapshot[];
  readonly pPr: Snapshot;
  readonly rPr: Snapshot;
  /**
   * The list item. Only its first paragraph has a label, which gets the formatting of the item's element instead of
   * that of its text.
   */
  readonly item?: { readonly place: ListPosition; readonly isBold?: boolean; hasLabel: boolean };
  /** The data of the surrounding link. */
  readonly link?: Snapshot;
}

/** Converts the text of a web page to paragraphs, with white space as a browser displays it. */
export class ContentBuilder {
  /** The content of the current paragraph. */
  #leaves: Snapshot[] | undefined;
  #link: { readonly members: Snapshot; readonly id: string } | undefined;
  #linkCount = 0;
  /** The last text node if it ends with a space that is only visible before more text. */
  #spaced: Snapshot | undefined;
  #isLineEmpty = true;
  /** Whether the next paragraph begins a new page. */
  #breaksPage = false;

  /** Inserts text. Consecutive white space becomes one space, or is removed at the edges of a line. */
  insertCollapsed(text: string, around: ContentContext): void {
    const collapsed = text.replace(/[ \t\r\n\f]+/g, " ");
    const shown = this.#isLineEmpty || this.#spaced ? collapsed.replace(/^ /, "") : collapsed;
    const last = this.insertText(shown, around);
    if (last) this.#spaced = shown.endsWith(" ") ? last : undefined;
  }

  /** Returns the last inserted node, or `undefined` if the text is empty. */
  insertText(text: string, around: ContentContext): Snapshot | undefined {
    return leavesOfText(text)
      .map((leaf) => this.insert(leaf, around))
      .at(-1);
  }

  insertBreak(type: "page" | undefined, around: ContentContext): void {
    this.#trimLine();
    this.insert({ _typeName: BreakIdentity._typeName, type }, around);
    this.#isLineEmpty = true;
  }

  /** Begins a new page: within the current paragraph if `around` is given, otherwise before the next one. */
  breakPage(around: ContentContext | undefined): void {
    if (around && this.#leaves) this.insertBreak("page", around);
    else this.#breaksPage = true;
  }

  insert(leaf: Snapshot, around: ContentContext): Snapshot {
    const leaves = this.ensureParagraph(around);
    if (this.#link?.members !== around.link) this.#changeLink(around.link);
    leaves.push(Object.assign(leaf, { styles: { ownStyles: { rPr: { ...around.rPr } } } }));
    this.#spaced = undefined;
    this.#isLineEmpty = false;
    return leaf;
  }

  ensureParagraph({ blocks, pPr, rPr, item }: ContentContext): Snapshot[] {
    if (this.#leaves) return this.#leaves;
    const { numId, ilvl = 0 } = item?.place ?? {};
    const listed = item && (item.hasLabel ? { ind: { start: (ilvl + 1) * LEVEL_STEP } } : { numPr: { numId, ilvl } });
    if (item) item.hasLabel = true;
    const tail = { styles: { ownStyles: { rPr: { rFonts: rPr.rFonts, sz: rPr.sz, b: item?.isBold } } } };
    const own = { ...pPr, ...listed, ...(this.#breaksPage && { pageBreakBefore: true }) };
    this.#breaksPage = false;
    blocks.push({ ...newParagraph((this.#leaves = [])), styles: { ownStyles: { pPr: own } }, tail });
    return this.#leaves;
  }

  /** A final line break isn't visible: it only prevents an empty block from collapsing. */
  endParagraph(): void {
    this.#trimLine();
    const last = this.#leaves?.at(-1);
    if (last?._typeName === BreakIdentity._typeName && !last.type) this.#leaves!.pop();
    this.#changeLink(undefined);
    this.#leaves = undefined;
    this.#isLineEmpty = true;
  }

  #trimLine(): void {
    const text = this.#spaced;
    this.#spaced = undefined;
    if (text) text.value = text.value?.replace(/ $/, "");
    if (text?.value === "") this.#leaves!.pop();
  }

  #changeLink(members: Snapshot | undefined): void {
    if (this.#link)
      this.#leaves!.push({ _typeName: ComplexFieldEndIdentity._typeName, _id: idGenerator.end(this.#link.id) });
    this.#link = members && { members, id: `link${++this.#linkCount}` };
    if (this.#link)
      this.#leaves!.push({ _typeName: ComplexFieldHyperlinkIdentity._typeName, _id: this.#link.id, ...members });
  }
}
