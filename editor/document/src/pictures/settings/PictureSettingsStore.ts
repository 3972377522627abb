import { computed, observable, service } from "@zorvy/signals";
import { selectionReveal } from "../../selection/screen/SelectionReveal.ts";
import { pageOfPicture, pictureStore } from "../PictureStore.ts";
import { setPictureWrapMode, textDistancesOf, type WrapMode, wrapModeOf } from "../wrapping.ts";

/** The state of the selected picture for the menus and the panel. */
export class PictureSettingsStore {
  /** Whether the panel should focus the distance fields, because the user chose that command. */
  @observable.ref accessor wantsIndents = false;

  @computed.struct get pictureSettings():
    | { transfer: WrapMode; indents: ReturnType<typeof textDistancesOf> }
    | undefined {
    const picture = pictureStore.selectedPicture;
    return picture && { transfer: wrapModeOf(picture), indents: textDistancesOf(picture) };
  }

  get hasIndents(): boolean {
    return this.pictureSettings?.indents.top !== undefined;
  }

  setTransferMode(mode: WrapMode): void {
    const picture = pictureStore.selectedPicture;
    if (!picture) return;
    setPictureWrapMode(picture, mode, pageOfPicture(picture));
    // A floating picture keeps its position, but its anchor may be out of view.
    if (picture.isAnchor) selectionReveal.cancel();
  }
}

export const pictureSettingsStore = service(PictureSettingsStore);
