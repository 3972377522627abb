/** Components for features. They import the design system, so modules that declare features must not import them. */

export { toMenuEntries } from "./actions/toMenuEntries.ts";
export { CommentPanel } from "./comments/CommentPanel.tsx";
export { ResolveControls } from "./comments/ResolveControls.tsx";
export { ActionButton } from "./controls/ActionButton.tsx";
export { AlertView } from "./controls/AlertView.tsx";
export { createColorPanel } from "./controls/createColorPanel.tsx";
export { SaveStateIndicator } from "./controls/SaveStateIndicator.tsx";
export { TypedTextField } from "./controls/TypedTextField.tsx";
export { FontFields } from "./fonts/FontFields.tsx";
export { TextColorButtons } from "./fonts/TextColorButtons.tsx";
export { LinkBar } from "./links/LinkBar.tsx";
export { useObserved } from "./rendering/useObserved.ts";
