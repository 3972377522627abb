/*
 * Draws the share button, which looks pressed for as long as the host reports its dialog open; a
 * click alone doesn't change that.
 */
import { Button } from "@zorvy/design-system";
import { actionTable, labelText } from "@zorvy/editor-shared";
import { observer } from "@zorvy/signals/react";
import { hostFrame } from "./HostFrame.ts";
import { shareAction } from "./shareFeature.ts";

export const ShareButton = observer(() => (
  <Button
    size="sm"
    isPressed={hostFrame().isShareDialogOpen}
    testId="share"
    onClick={() => actionTable.run(shareAction, "Header")}
  >
    {labelText(shareAction.label)}
  </Button>
));
