import { Initable, service } from "@zorvy/signals";
import { beforeCommand } from "../editing/command.ts";
import { trackingSwitch } from "../editing/TrackingSwitch.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { rangeBetween } from "../places/rangeBetween.ts";
import { leaveOldPlace } from "./movedText.ts";

/**
 * Lets what is written in place of moved words go to where these stand now. In their old place they are struck out already, so it would be read
 * together with them.
 */
class OldPlaces extends Initable {
  override init(): void {
    super.init();
    beforeCommand(({ nature, replacesSelection }) => {
      if (!trackingSwitch.isTracking || !(nature === "typing" || replacesSelection)) return;
      const { caret, deletedFrom, kind, first } = editorSelection;
      if (kind === "text") leaveOldPlace(first);
      else if (caret && deletedFrom) leaveOldPlace(rangeBetween(caret, deletedFrom));
    });
  }
}

export const oldPlaces = service(OldPlaces);
