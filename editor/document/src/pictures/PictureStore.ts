import { findPictureFrame, type PageLayout, type PictureFrame } from "@zorvy/mapper";
import { computed, Initable, observable, service } from "@zorvy/signals";
import { type ModelTreeNode, TreePictureNode } from "@zorvy/zizove";
import { editorSelection } from "../positions/EditorSelection.ts";
import { cursorBefore } from "../positions/positions.ts";
import { showsSelection } from "../selection/activeStory.ts";
import { layOutAndFindCursor } from "../selection/screen/findOnPages.ts";
import { documentView } from "../view/DocumentView.ts";

/** A frame with its page. */
export interface PagedFrame extends PictureFrame {
  readonly pageIndex: number;
}

/** Top, right, bottom and left. */
export type CroppedEdge = "n" | "e" | "s" | "w";

/** The selected picture, and the state of dragging and cropping it. */
export class PictureStore extends Initable {
  /** The frame that the picture would get if the drag ended now. */
  @observable.ref accessor ghost: PagedFrame | undefined;
  /** The picture behind the text at the position of the context menu. A click can't select it there. */
  @observable.ref accessor behindTextTopMostPicture: ModelTreeNode | undefined;
  /** The edge that arrow keys move in crop mode. */
  @observable.ref accessor croppedEdge: CroppedEdge = "n";
  @observable.ref accessor #cropped: TreePictureNode | undefined;

  override init(): void {
    super.init();
    editorSelection.onSet(() => {
      this.behindTextTopMostPicture = undefined;
      if (this.#cropped !== this.selectedPicture) this.#cropped = undefined;
    });
  }

  /** The selected picture or shape, or `undefined` if anything else is selected as well. */
  @computed get selectedNode(): ModelTreeNode | undefined {
    return editorSelection.kind === "picture" ? editorSelection.first.from.node : undefined;
  }

  /** The selected picture if it can be edited. Shapes and pictures with unusual positioning can only be deleted. */
  get selectedPicture(): TreePictureNode | undefined {
    const node = this.selectedNode;
    return TreePictureNode.is(node) && node.drawing?.extent ? node : undefined;
  }

  /** Whether the handles crop the selected picture instead of resizing it. */
  get isCropping(): boolean {
    return this.#cropped !== undefined && this.#cropped === this.selectedPicture;
  }

  set isCropping(isOn: boolean) {
    this.#cropped = isOn ? this.selectedPicture : undefined;
  }

  /** The frame of the selected picture or shape while its page is visible. */
  @computed.struct get selectedFrame(): PagedFrame | undefined {
    const node = this.selectedNode;
    if (!node) return undefined;
    const { visiblePages, column } = documentView.pages!;
    for (let pageIndex = visiblePages[0]; pageIndex <= visiblePages[1]; pageIndex++) {
      const page = column.pages[pageIndex];
      const frame = page && showsSelection(pageIndex) && findPictureFrame(node, page);
      if (frame) return { ...frame, pageIndex };
    }
    return undefined;
  }
}

export const pictureStore = service(PictureStore);

/** Returns the page of a picture, with an up-to-date layout. */
export function pageOfPicture(picture: TreePictureNode): PageLayout | undefined {
  return layOutAndFindCursor(cursorBefore(picture))?.page;
}

/** Converts a frame to screen pixels, relative to the scrolling content. */
export function getPictureScreenFrame(frame: PagedFrame): PictureFrame {
  return { ...documentView.pages!.toScrollPane(frame.pageIndex, frame), angle: frame.angle };
}
