import { field, holds, nodeField } from "../../common/fields.ts";
import { SectionIdentity } from "../../common/identities.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { nodesBetween } from "../../common/walk.ts";
import { valueWithAppliedChange } from "../revisions/appliedChange.ts";
import { isHiddenByRevision } from "../revisions/isHiddenByRevision.ts";
import { revisionable, revisionableNode } from "../revisions/revisionable.ts";
import { TreeBaseStyle } from "../styles/TreeBaseStyle.ts";
import { SectionBorders } from "./SectionBorders.ts";
import { SectionColumns } from "./SectionColumns.ts";
import type { SectionFooterNode } from "./SectionFooterNode.ts";
import type { SectionHeaderNode } from "./SectionHeaderNode.ts";
import { SectionMargins } from "./SectionMargins.ts";
import { type PageKind, SectionReference } from "./SectionReference.ts";
import { SectionSize } from "./SectionSize.ts";

export type HeaderFooterKind = "header" | "footer";

/** How the pages of a section are numbered. */
export interface PageNumbering {
  /** The name of the number format. */
  fmt?: string;
  start?: number;
  /** The heading level whose number precedes the page's, and what stands between them. */
  chapStyle?: number;
  chapSep?: string;
}

export interface LineNumbering {
  countBy?: number;
  start?: number;
  /** The distance to the text, in pixels. */
  distance?: number;
  restart?: string;
}

/** How the text of a section is scaled to the room on its page. Scales are factors on the sizes of its fonts. */
export interface AutofitOptions {
  /** "fit" makes text larger too. With "none" and "resize" it keeps its size. */
  mode: "none" | "resize" | "shrink" | "fit";
  minFontScale?: number;
  /** The least to which text shrinks only so that no word is cut. */
  minWidthFontScale?: number;
  maxFontScale?: number;
}

/**
 * A stretch of the document with pages of one kind. A header or footer that it doesn't name itself is that of the
 * section before it.
 */
@SectionIdentity.identifyAndRegister
export class SectionNode extends ModelTreeNode {
  @nodeField(() => TreeBaseStyle, { keepsNode: true, madeOnUse: true }) accessor styles!: TreeBaseStyle;
  @nodeField(() => SectionReference) accessor header: SectionReference = new SectionReference();
  @nodeField(() => SectionReference) accessor footer: SectionReference = new SectionReference();
  @revisionableNode(() => SectionColumns) accessor cols: SectionColumns = new SectionColumns();
  @revisionableNode(() => SectionSize) accessor pgSz: SectionSize = new SectionSize();
  @revisionableNode(() => SectionMargins) accessor pgMar: SectionMargins = new SectionMargins();
  @revisionableNode(() => SectionBorders) accessor pgBorders: SectionBorders | undefined;
  /** Whether the first page has a header and a footer of its own. */
  @revisionable accessor titlePg = false;
  /** Where the section begins: "nextPage", "continuous", "evenPage", "oddPage" or "nextColumn". */
  @revisionable accessor type = "nextPage";
  /** Where the text stands on a page that it doesn't fill. */
  @revisionable accessor vAlign = "top";
  @revisionable @holds({ fmt: "string", start: "number", chapStyle: "number", chapSep: "string" }) accessor pgNumType:
    | PageNumbering
    | undefined;
  @revisionable
  @holds({ countBy: "number", start: "number", distance: "number", restart: "string" })
  accessor lineNumbers: LineNumbering | undefined;
  /** Files have no place for it. */
  @field
  @holds({ mode: "string", minFontScale: "number", minWidthFontScale: "number", maxFontScale: "number" })
  accessor autofit: AutofitOptions | undefined;

  /** The page as the reader sees it, with a tracked change of it applied unless the original is shown. */
  getCols(): SectionColumns {
    return valueWithAppliedChange(this.#pageSource, "cols");
  }
  getPgSz(): SectionSize {
    return valueWithAppliedChange(this.#pageSource, "pgSz");
  }
  getPgMar(): SectionMargins {
    return valueWithAppliedChange(this.#pageSource, "pgMar");
  }
  getType(): string {
    return valueWithAppliedChange(this, "type");
  }
  getPgBorders(): SectionBorders | undefined {
    return valueWithAppliedChange(this, "pgBorders");
  }
  getTitlePg(): boolean {
    return valueWithAppliedChange(this.#beginningSource, "titlePg");
  }
  getVAlign(): string {
    return valueWithAppliedChange(this, "vAlign");
  }
  getPgNumType(): PageNumbering | undefined {
    return valueWithAppliedChange(this.#beginningSource, "pgNumType");
  }

  /** Of sections that are shown as one, the last says what the pages are like. */
  get #pageSource(): SectionNode {
    return (this.effectiveTail?.parent as SectionNode | undefined) ?? this;
  }

  /**
   * Of sections that are shown as one since a break is deleted, the first that shows text says what their first page is
   * like.
   */
  get #beginningSource(): SectionNode {
    const last = this.#pageSource;
    let section: SectionNode = this;
    while (section !== last && section.tail!.del && !showsText(section)) section = section.nextSibling as SectionNode;
    return section;
  }

  /** The colour of the pages. */
  get background(): string {
    return (this.hasRoot && this.root.background?.value) || "#ffffff";
  }
  /** The width between the margins, in pixels. */
  get contentWidth(): number {
    const { left, right } = this.getPgMar();
    return this.hostSection.getPgSz().w - left - right;
  }

  get isLast(): boolean {
    return this.nextSibling === this.parent?.tail;
  }
  get effectiveIsLast(): boolean {
    return !SectionIdentity.is(this.effectiveNextSibling);
  }
  get prevSection(): SectionNode | undefined {
    return SectionIdentity.is(this.prevSibling) ? this.prevSibling : undefined;
  }
  get effectivePrevSection(): SectionNode | undefined {
    const sibling = this.effectivePrevSibling;
    return SectionIdentity.is(sibling) ? sibling : undefined;
  }

  /** The section on whose page this one begins: a continuous section goes on where the one before it ends. */
  get hostSection(): SectionNode {
    return hostOf(this, "prevSection");
  }
  get effectiveHostSection(): SectionNode {
    return hostOf(this, "effectivePrevSection");
  }

  /** The section that names the header or footer which this one shows on pages of a kind. */
  getHeaderFooterOwner(kind: HeaderFooterKind, page: PageKind): SectionNode | undefined {
    return ownerOf(this, kind, page, "prevSection");
  }
  getEffectiveHeaderFooterOwner(kind: HeaderFooterKind, page: PageKind): SectionNode | undefined {
    return ownerOf(this, kind, page, "effectivePrevSection");
  }

  get defaultHeader(): SectionHeaderNode | undefined {
    return this.getHeaderFooterOwner("header", "default")?.header.getByType("default");
  }
  get firstPageHeader(): SectionHeaderNode | undefined {
    return this.getHeaderFooterOwner("header", "first")?.header.getByType("first");
  }
  get evenPageHeader(): SectionHeaderNode | undefined {
    return this.getHeaderFooterOwner("header", "even")?.header.getByType("even");
  }
  get defaultFooter(): SectionFooterNode | undefined {
    return this.getHeaderFooterOwner("footer", "default")?.footer.getByType("default");
  }
  get firstPageFooter(): SectionFooterNode | undefined {
    return this.getHeaderFooterOwner("footer", "first")?.footer.getByType("first");
  }
  get evenPageFooter(): SectionFooterNode | undefined {
    return this.getHeaderFooterOwner("footer", "even")?.footer.getByType("even");
  }

  get effectiveDefaultHeader(): SectionHeaderNode | undefined {
    return this.getEffectiveHeaderFooterOwner("header", "default")?.header.getByType("default");
  }
  get effectiveFirstPageHeader(): SectionHeaderNode | undefined {
    return this.getEffectiveHeaderFooterOwner("header", "first")?.header.getByType("first");
  }
  get effectiveEvenPageHeader(): SectionHeaderNode | undefined {
    return this.getEffectiveHeaderFooterOwner("header", "even")?.header.getByType("even");
  }
  get effectiveDefaultFooter(): SectionFooterNode | undefined {
    return this.getEffectiveHeaderFooterOwner("footer", "default")?.footer.getByType("default");
  }
  get effectiveFirstPageFooter(): SectionFooterNode | undefined {
    return this.getEffectiveHeaderFooterOwner("footer", "first")?.footer.getByType("first");
  }
  get effectiveEvenPageFooter(): SectionFooterNode | undefined {
    return this.getEffectiveHeaderFooterOwner("footer", "even")?.footer.getByType("even");
  }
}

/** Whether a section shows more than the mark that ends it. */
function showsText(section: SectionNode): boolean {
  const { tail: lastMark } = section.lastChild!;
  for (const node of nodesBetween(section.head!, section.tail!))
    if (node !== lastMark && node.length > 0 && !isHiddenByRevision(node)) return true;
  return false;
}

function hostOf(section: SectionNode, previous: "prevSection" | "effectivePrevSection"): SectionNode {
  let host = section;
  while (host.getType() === "continuous" && host[previous]) host = host[previous]!;
  return host;
}

function ownerOf(
  section: SectionNode,
  kind: HeaderFooterKind,
  page: PageKind,
  previous: "prevSection" | "effectivePrevSection",
): SectionNode | undefined {
  let owner: SectionNode | undefined = section;
  while (owner && !owner[kind].getByType(page)) owner = owner[previous];
  return owner;
}
