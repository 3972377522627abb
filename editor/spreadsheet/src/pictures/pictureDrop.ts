import { acceptFiles } from "@zorvy/editor-shared/pictures";
import { Initable, service } from "@zorvy/signals";
import { selectCellUnder } from "../selection/selectCellUnder.ts";
import { insertPictures } from "./insertPictures.ts";

/** Inserts picture files that are dropped on the sheet, at the cell under the pointer. */
class PictureDrop extends Initable {
  override init(): void {
    super.init();
    this.onDestroy(acceptFiles(selectCellUnder, insertPictures));
  }
}

export const pictureDrop = service(PictureDrop);
