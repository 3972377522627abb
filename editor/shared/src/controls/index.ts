/** For the components of features. These bring the design system with them, so no declaration may import them. */

export { toMenuEntries } from "../actions/toMenuEntries.ts";
export { CommentPanel } from "../comments/CommentPanel.tsx";
export { ResolveControls } from "../comments/ResolveControls.tsx";
export { FontFields } from "../fonts/FontFields.tsx";
export { TextColorButtons } from "../fonts/TextColorButtons.tsx";
export { useObserved } from "../frame/useObserved.ts";
export { LinkBar } from "../links/LinkBar.tsx";
export { ActionButton, useActionButton } from "./ActionButton.tsx";
export { AlertView } from "./AlertView.tsx";
export { colorPanel } from "./colorPanel.tsx";
export { StateSign } from "./StateSign.tsx";
export { SubmenuButton } from "./SubmenuButton.tsx";
