import { computed, observable, service } from "@zorvy/signals";
import { selectionReveal } from "../../selection/screen/SelectionReveal.ts";
import { pageOfPicture, pictureStore } from "../PictureStore.ts";
import { indentsOf, setPictureWrapMode, type WrapMode, wrapModeOf } from "../wrapping.ts";

/** What the menus and the panel show of the selected picture. */
export class PictureSettingsStore {
  /** The user has asked for the distances, and the panel is to put the focus there. */
  @observable.ref accessor wantsIndents = false;

  @computed.struct get pictureSettings(): { transfer: WrapMode; indents: ReturnType<typeof indentsOf> } | undefined {
    const picture = pictureStore.selectedPicture;
    return picture && { transfer: wrapModeOf(picture), indents: indentsOf(picture) };
  }

  get hasIndents(): boolean {
    return this.pictureSettings?.indents.top !== undefined;
  }

  setTransferMode(mode: WrapMode): void {
    const picture = pictureStore.selectedPicture;
    if (!picture) return;
    setPictureWrapMode(picture, mode, pageOfPicture(picture));
    // One that floats stays where it is, and its paragraph may be out of sight.
    if (picture.isAnchor) selectionReveal.cancel();
  }
}

export const pictureSettingsStore = service(PictureSettingsStore);
