import { field, hasType, nodeField } from "../../common/fields.ts";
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

export interface PageNumbering {
  /** The name of the number format. */
  fmt?: string;
  start?: number;
  /** The heading level whose number precedes the page number, and the separator between them. */
  chapStyle?: number;
  chapSep?: string;
}

export interface LineNumbering {
  countBy?: number;
  start?: number;
  /** The distance to the text in pixels. */
  distance?: number;
  restart?: string;
}

/** How the text of a section is scaled to fit its page. Scales are factors for the font sizes. */
export interface AutofitOptions {
  /** "shrink" only reduces the text, "fit" can also enlarge it. "none" and "resize" keep its size. */
  mode: "none" | "resize" | "shrink" | "fit";
  minFontScale?: number;
  /** The minimum scale if the text is only reduced to avoid cutting off words. */
  minWidthFontScale?: number;
  maxFontScale?: number;
}

/**
 * A section: a part of the document with common page settings. Headers and footers that it doesn't set are inherited
 * from the previous section.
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
  /** Whether the first page has a separate header and footer. */
  @revisionable accessor titlePg = false;
  /** Where the section starts: "nextPage", "continuous", "evenPage", "oddPage" or "nextColumn". */
  @revisionable accessor type = "nextPage";
  /** The vertical alignment of the text on its pages. */
  @revisionable accessor vAlign = "top";
  @revisionable @hasType({ fmt: "string", start: "number", chapStyle: "number", chapSep: "string" }) accessor pgNumType:
    | PageNumbering
    | undefined;
  @revisionable
  @hasType({ countBy: "number", start: "number", distance: "number", restart: "string" })
  accessor lineNumbers: LineNumbering | undefined;
  /** Never stored in files. */
  @field
  @hasType({ mode: "string", minFontScale: "number", minWidthFontScale: "number", maxFontScale: "number" })
  accessor autofit: AutofitOptions | undefined;

  /**
   * The following methods return the page settings as they are displayed: with a revision applied, unless the
   * original document is displayed.
   */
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

  /** If several sections are displayed as one, the last one determines the page settings. */
  get #pageSource(): SectionNode {
    return (this.effectiveTail?.parent as SectionNode | undefined) ?? this;
  }

  /**
   * If sections are displayed as one because of a deleted section break, the first one with displayed text determines
   * the settings of the first page.
   */
  get #beginningSource(): SectionNode {
    const last = this.#pageSource;
    let section: SectionNode = this;
    while (section !== last && section.tail!.del && !showsText(section)) section = section.nextSibling as SectionNode;
    return section;
  }

  /** The background colour of the pages. */
  get background(): string {
    return (this.hasRoot && this.root.background?.value) || "#ffffff";
  }
  /** The width between the page margins, in pixels. */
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

  /**
   * The section that determines the page on which this one starts. For a continuous section, this is a previous one.
   */
  get hostSection(): SectionNode {
    return hostOf(this, "prevSection");
  }
  get effectiveHostSection(): SectionNode {
    return hostOf(this, "effectivePrevSection");
  }

  /** Returns the section that sets the header or footer for this section's pages of a kind. */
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

/** Whether a section displays anything besides its last paragraph mark. */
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
