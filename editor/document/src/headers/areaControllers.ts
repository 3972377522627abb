import type { Box } from "@zorvy/graphics";
import { hitPage, type PageLayout } from "@zorvy/mapper";
import type { HeaderFooterKind, MapperCursor, ModelTreeNode } from "@zorvy/zizove";
import { findStory } from "./headerFooterParts.ts";

/** What differs between editing a header and editing a footer. Places count from the corner of the page, at zoom 1. */
abstract class AreaController {
  abstract readonly kind: HeaderFooterKind;

  /** What the page shows, or will as soon as it is laid out again. Nothing where the document has no such part. */
  getNode({ section, kind }: PageLayout): ModelTreeNode | undefined {
    return section.destroyed ? undefined : findStory(section, this.kind, kind);
  }

  /** The line between it and the text of the page. */
  abstract getControlPositionY(page: PageLayout): number;

  /** The strip from there to the edge of the paper. */
  abstract getArea(page: PageLayout): Box;

  /** Where its first line would stand if it had one of this height. */
  abstract getVacantLineY(page: PageLayout, height: number): number;

  /** The strip between its text and the edge of the paper, which is empty. */
  abstract getMargin(page: PageLayout): Box;

  /** The place of the page's text that is nearest to it. */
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
