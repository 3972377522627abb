import { findPictureFrame, type PageLayout, type PictureFrame } from "@zorvy/mapper";
import { computed, Initable, observable, service } from "@zorvy/signals";
import { type ModelTreeNode, TreePictureNode } from "@zorvy/zizove";
import { editorSelection } from "../places/EditorSelection.ts";
import { before } from "../places/places.ts";
import { showsSelection } from "../selection/activeStory.ts";
import { findAtOnce } from "../selection/screen/findOnPages.ts";
import { documentView } from "../view/DocumentView.ts";

/** A frame on one of the pages. */
export interface PagedFrame extends PictureFrame {
  readonly pageIndex: number;
}

/** Top, right, bottom and left. */
export type CroppedEdge = "n" | "e" | "s" | "w";

/** The picture that the user works on. */
export class PictureStore extends Initable {
  /** Where a drag would take the picture, or its edges. */
  @observable.ref accessor ghost: PagedFrame | undefined;
  /** The picture that lies behind the text where the context menu was asked for: no click reaches it there. */
  @observable.ref accessor behindTextTopMostPicture: ModelTreeNode | undefined;
  /** The edge that keys move while the picture is cropped. */
  @observable.ref accessor croppedEdge: CroppedEdge = "n";
  @observable.ref accessor #cropped: TreePictureNode | undefined;

  override init(): void {
    super.init();
    editorSelection.onSet(() => {
      this.behindTextTopMostPicture = undefined;
      if (this.#cropped !== this.selectedPicture) this.#cropped = undefined;
    });
  }

  /** Any picture or shape that is selected alone. */
  @computed get selectedNode(): ModelTreeNode | undefined {
    return editorSelection.kind === "picture" ? editorSelection.first.from.node : undefined;
  }

  /**
   * The selected picture if it can be changed. Shapes, and pictures that are placed in unusual ways, can only be
   * deleted.
   */
  get selectedPicture(): TreePictureNode | undefined {
    const node = this.selectedNode;
    return TreePictureNode.is(node) && node.drawing?.extent ? node : undefined;
  }

  /** Whether the handles cut the selected picture, and don't stretch it. */
  get isCropping(): boolean {
    return this.#cropped !== undefined && this.#cropped === this.selectedPicture;
  }

  set isCropping(isOn: boolean) {
    this.#cropped = isOn ? this.selectedPicture : undefined;
  }

  /** Where the selected picture or shape is, as long as its page is in sight. */
  @computed.struct get selectedFrame(): PagedFrame | undefined {
    const node = this.selectedNode;
    if (!node) return undefined;
    const { visiblePages: inSight, column } = documentView.pages!;
    for (let pageIndex = inSight[0]; pageIndex <= inSight[1]; pageIndex++) {
      const page = column.pages[pageIndex];
      const frame = page && showsSelection(pageIndex) && findPictureFrame(node, page);
      if (frame) return { ...frame, pageIndex };
    }
    return undefined;
  }
}

export const pictureStore = service(PictureStore);

/** The page of a picture, laid out as the document is now. */
export function pageOfPicture(picture: TreePictureNode): PageLayout | undefined {
  return findAtOnce(before(picture))?.page;
}

/** Where a frame lies among the scrolling pages, in pixels of the screen. */
export function getPictureScreenFrame(frame: PagedFrame): PictureFrame {
  return { ...documentView.pages!.toScrollPane(frame.pageIndex, frame), angle: frame.angle };
}
