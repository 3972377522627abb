import { ActionButton } from "@zorvy/editor-shared/controls";
import { showComments } from "./commentActions.ts";

/** The button in the header that opens the comments. */
export const PanelButton = () => <ActionButton action={showComments} place="Header" />;
