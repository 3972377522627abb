import { acceptFiles } from "@zorvy/editor-shared/pictures";
import { Initable, service } from "@zorvy/signals";
import { selectCellUnder } from "../selection/selectCellUnder.ts";
import { insertPictures } from "./insertPictures.ts";

/** Lets files of pictures be dragged onto the sheet. The cell under the pointer is selected, and gets them. */
class PictureDrop extends Initable {
  override init(): void {
    super.init();
    this.onDestroy(acceptFiles(selectCellUnder, insertPictures));
  }
}

export const pictureDrop = service(PictureDrop);
