import type { Box } from "@zorvy/graphics";
import { hitPage, type PageLayout } from "@zorvy/mapper";
import type { HeaderFooterKind, MapperCursor, ModelTreeNode } from "@zorvy/zizove";
import { findStory } from "./headerFooterParts.ts";

/** The geometry of headers or of footers. All positions are relative to the top left corner of the page, at zoom 1. */
abstract class AreaController {
  abstract readonly kind: HeaderFooterKind;

  /**
   * Returns the header or footer that belongs to the page, even if the layout doesn't display it yet. Returns
   * `undefined` if the document has none.
   */
  getNode({ section, kind }: PageLayout): ModelTreeNode | undefined {
    return section.destroyed ? undefined : findStory(section, this.kind, kind);
  }

  /** Returns the position of the line between the header or footer and the body. */
  abstract getControlPositionY(page: PageLayout): number;

  /** Returns the area between that line and the edge of the page. */
  abstract getArea(page: PageLayout): Box;

  /** Returns the position that the first line of a new header or footer would have, given its height. */
  abstract getVacantLineY(page: PageLayout, height: number): number;

  /** Returns the empty area between the text of the header or footer and the edge of the page. */
  abstract getMargin(page: PageLayout): Box;

  /** Returns the nearest position in the body. */
  getDeactivationCursor(page: PageLayout): MapperCursor | undefined {
    const corner = this.kind === "header" ? { x: 0, y: 0 } : { x: page.width, y: page.height };
    return hitPage(page, corner, page.section.root).textCursor;
  }
}

class HeaderAreaController extends AreaController {
  readonly kind = "header";

  getControlPositionY({ body }: PageLayout): number {
    return body.y;
  }

  getArea(page: PageLayout): Box {
    return { x: 0, y: 0, width: page.width, height: this.getControlPositionY(page) };
  }

  getVacantLineY({ section }: PageLayout): number {
    return section.getPgMar().header;
  }

  getMargin({ section, width }: PageLayout): Box {
    return { x: 0, y: 0, width, height: section.getPgMar().header };
  }
}

class FooterAreaController extends AreaController {
  readonly kind = "footer";

  getControlPositionY({ body }: PageLayout): number {
    return body.y + body.height;
  }

  getArea(page: PageLayout): Box {
    const y = this.getControlPositionY(page);
    return { x: 0, y, width: page.width, height: page.height - y };
  }

  getVacantLineY(page: PageLayout, height: number): number {
    return page.height - page.section.getPgMar().footer - height;
  }

  getMargin({ section, width, height }: PageLayout): Box {
    const { footer } = section.getPgMar();
    return { x: 0, y: height - footer, width, height: footer };
  }
}

export const areaControllers: Readonly<Record<HeaderFooterKind, AreaController>> = {
  header: new HeaderAreaController(),
  footer: new FooterAreaController(),
};
