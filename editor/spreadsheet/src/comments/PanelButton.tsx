import { ActionButton } from "@zorvy/editor-shared/controls";
import { showComments } from "./commentActions.ts";

/** In the header, where comments are looked for. */
export const PanelButton = () => <ActionButton action={showComments} place="Header" />;
